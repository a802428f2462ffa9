import { watch } from 'vue'
import { on } from '@/platform/events'
import { onAppShow, pageStack } from '@/platform/pages'

/*
 * Pictures that could not be loaded are loaded again when they are seen anew, or when the connection is back. What this
 * takes begins with the failure, so that a list of pictures that load costs nothing more. Pictures that hang on dead
 * connections would also keep everything else from the few connections to a host.
 */

/** ms before a picture is loaded again; each failure doubles it, since the address may be dead */
const FIRST_PAUSE = 5000
/** ms after which the browser has ended the request of a picture without an address */
const CANCEL_TIME = 150

interface BrokenPicture {
  /** It is still to be shown, and still broken. */
  isWanted: () => boolean
  /** Called once the picture has been loaded, so that it appears at once. */
  show: () => void
}

/** by place and address */
const broken = new WeakMap<Element, Map<string, BrokenPicture>>()
/** places within the window, though a covered page is inert */
const visible = new Set<Element>()
/** by address */
const pauses = new Map<string, { length: number, end: number }>()
const loading = new Map<string, Promise<boolean>>()
/** the pictures that are loaded aside */
const aside = new Map<string, HTMLImageElement>()
let observer: IntersectionObserver | undefined

function pause(address: string, length: number) {
  pauses.set(address, { length, end: Date.now() + length })
}

/** Loads the picture aside, so that nothing on the screen changes if it fails again. */
function load(address: string): Promise<boolean> {
  const running = loading.get(address) ?? new Promise<boolean>((resolve) => {
    aside.set(address, Object.assign(new Image(), { onload: () => resolve(true), onerror: () => resolve(false), src: address }))
  }).then((isLoaded) => {
    loading.delete(address)
    aside.delete(address)
    if (isLoaded)
      pauses.delete(address)
    else
      pause(address, 2 * (pauses.get(address)?.length ?? FIRST_PAUSE / 2))
    return isLoaded
  })
  loading.set(address, running)
  return running
}

/** All at once, since pictures with the same address share their request. */
function reloadHanging() {
  const hanging = [...document.images, ...aside.values()].filter(({ src, complete }) => src.startsWith('http') && !complete).map(picture => [picture, picture.src] as const)
  hanging.forEach(([picture]) => picture.removeAttribute('src'))
  setTimeout(() => hanging.forEach(([picture, address]) => {
    if (!picture.src)
      picture.src = address
  }), CANCEL_TIME)
}

function retry(place: Element) {
  if (place.closest('[inert]'))
    return
  broken.get(place)?.forEach(async ({ isWanted, show }, address, pictures) => {
    if (!isWanted())
      pictures.delete(address)
    else if (Date.now() >= (pauses.get(address)?.end ?? 0) && await load(address) && pictures.delete(address) && isWanted())
      show()
  })
}

function follow(entries: IntersectionObserverEntry[]) {
  for (const { target, isIntersecting } of entries) {
    if (isIntersecting) {
      visible.add(target)
      retry(target)
    }
    else {
      visible.delete(target)
    }
  }
}

/** To be called when a picture could not be loaded. `place`: an element that stays while the picture is broken */
export function showWhenLoaded(place: Element, address: string, picture: BrokenPicture) {
  if (!address.startsWith('http'))
    return
  broken.set(place, (broken.get(place) ?? new Map<string, BrokenPicture>()).set(address, picture))
  if (!pauses.has(address))
    pause(address, FIRST_PAUSE)
  observer ??= new IntersectionObserver(follow)
  observer.observe(place)
}

/** Called once, when the app starts. Also takes care of the pictures whose components don't notice a failure. */
export function retryBrokenPictures() {
  document.addEventListener('error', ({ target }) => {
    if (!(target instanceof HTMLImageElement))
      return
    const { src } = target
    showWhenLoaded(target, src, { isWanted: () => target.src === src && !target.naturalWidth, show: () => target.src = src })
  }, true)

  const retryVisible = () => visible.forEach(retry)
  const retryAll = () => {
    pauses.clear()
    retryVisible()
  }
  watch(pageStack, retryVisible, { flush: 'post' })
  onAppShow(retryVisible)
  on('ConnectionsRenewed', reloadHanging)
  on('QamSocketConnect', retryAll)
  on('NetworkStatusChange', ({ isConnected }) => {
    if (isConnected)
      retryAll()
  })
}
