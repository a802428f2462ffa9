import { core } from '@/core'
import { inPlace } from '@/core/openModes'
import { onLoad } from '@/platform/pages'
import type { TabKey } from './useDataCentre'

/** For addresses that name one kind of figures: the centre opens in place of the page. */
export const useTabRedirect = (tab: TabKey) => onLoad(({ period }) => core.navito('/data-center/pages/center/index', { tab, ...period && { period } }, inPlace))
