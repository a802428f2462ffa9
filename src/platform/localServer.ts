const localHosts = ['localhost', '127.0.0.1', '[::1]']

/** Whether the app is served from this machine. The local server then simulates services that a browser lacks. */
export const isOnLocalhost = () => localHosts.includes(location.hostname)
