// How a page of the site asks the app that shows it to do something.
for (const button of document.querySelectorAll('button')) {
  const { event, fields = '{}' } = button.dataset
  button.onclick = () => parent.postMessage({ name: 'postMessage', detail: { eventName: event, data: JSON.parse(fields) } }, '*')
}
