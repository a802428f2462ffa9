const localHosts = ['localhost', '127.0.0.1', '[::1]']

/** Whether the app comes from a server on this machine, which then plays the services that a browser lacks. */
export const isOnLocalhost = () => localHosts.includes(location.hostname)
