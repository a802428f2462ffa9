import { staticUrl } from '../base/addresses'

/** Documents that members agree to when they register. */
export const documents = {
  agreement: staticUrl('agreement.html'),
  privacy: staticUrl('privacy.html'),
}
