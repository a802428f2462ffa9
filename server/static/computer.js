/**
 * Polls once a second while the reply's uid is 0, then shows the member or expiry.
 */
const state = document.getElementById('state')

async function ask() {
  const { uid } = await (await fetch(`/development/pc/${state.dataset.code}`)).json()
  if (uid === 0)
    return setTimeout(ask, 1000)
  state.textContent = uid ? `成员 ${uid} 已登录` : '二维码已失效，请刷新页面'
  document.documentElement.className = uid ? 'signed-in' : ''
}

ask()
