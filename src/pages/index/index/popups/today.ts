import { getTodayStr } from '@/utils/dateText'

/** The local date as eight digits. */
export const today = () => getTodayStr().replaceAll('-', '')
