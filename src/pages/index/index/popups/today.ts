import { keepOnReload } from '@/core/persistentKeys'
import { getTodayStr } from '@/utils/texts/dateText'

// Clearing the caches must not bring back popups that the member has closed for today.
keepOnReload(key => /^(?:rpkPopup|fudaiPopup|fudaiFloat):/.test(key))

/** The local date as eight digits, such as "20260105". */
export const today = () => getTodayStr().replaceAll('-', '')
