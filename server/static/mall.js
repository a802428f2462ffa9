// The app names the page that it wants.
const page = new URLSearchParams(location.search).get('jumpUrl')
if (page)
  document.querySelector('#page').textContent = page
