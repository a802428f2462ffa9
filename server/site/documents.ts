import { staticUrl } from '../base/addresses'

/** The addresses that members read before they agree. */
export const documents = {
  agreement: staticUrl('agreement.html'),
  privacy: staticUrl('privacy.html'),
}
