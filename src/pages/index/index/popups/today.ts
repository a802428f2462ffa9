import { keepOnReload } from '@/core/keptKeys'
import { getTodayStr } from '@/utils/texts/dateText'

// What the member has closed for today doesn't come back because caches were cleared.
keepOnReload(key => /^(?:rpkPopup|fudaiPopup|fudaiFloat):/.test(key))

/** The local date as eight digits. */
export const today = () => getTodayStr().replaceAll('-', '')
