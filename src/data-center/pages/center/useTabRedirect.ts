import { core } from '@/core'
import { inPlace } from '@/core/openModes'
import { onLoad } from '@/platform/pages'
import type { TabKey } from './useDataCentre'

/** Replaces the page of a single tab with the data centre, opened at that tab. */
export const useTabRedirect = (tab: TabKey) => onLoad(({ period }) => core.navito('/data-center/pages/center/index', { tab, ...period && { period } }, inPlace))
