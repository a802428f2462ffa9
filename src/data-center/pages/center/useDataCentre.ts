/*
 * Holds the state of the data centre: the active tab, the period, the member and the figures of
 * the panels. Opening the page or choosing a tab goes through `show`, which switches at once and
 * leaves the loading to fetchPanelData. The entry of the tab in `states` decides whether a request
 * is sent. A good reply updates the member, which the tabs share, and then the figures of its own
 * tab through `apply`.
 */
import { reactive, ref } from 'vue'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { onLoad } from '@/platform/pages'
import { isRefused, nestedPayloadOf } from '@/utils/requests/replyPayload'
import { getTodayStr } from '@/utils/texts/dateText'
import { type CentreNodeRow, type CentreUser, readNodes, readUser } from './figures'

export const tabs = [
  { key: 'adv', name: '广告主数据' },
  { key: 'flow', name: '人脉流通数据' },
  { key: 'bonus', name: '广告分红数据' },
  { key: 'node', name: '节点列表' },
] as const

/**
 * Derived from `tabs`, so a new tab won't compile until it has a route, a state and an entry in
 * `apply`.
 */
export type TabKey = typeof tabs[number]['key']

const routes: Record<TabKey, string> = {
  adv: 'rewardad/getAdvertiserCenterData',
  flow: 'rewardad/getFlowCenterData',
  bonus: 'rewardad/getBonusCenterData',
  node: 'rewardad/getNodeCenterData',
}

const noStats = { expose: 0, click: 0, remainExpose: 0, convert: 0 }
const noFlow = { activatePeople: 0, activateReward: 0, doneTasks: 0, swapTimes: 0, accSwapTimes: 0, accTickets: 0, entityValue: 0 }
const noGifts = { totalReceive: 0, totalSend: 0 }
const noBonus = { personal: 0, team: 0, platform: 0, newbie: 0 }

interface Payload {
  /** parsed in figures.ts, like `list`: servers use different names for the same fields */
  userInfo: unknown
  stats: typeof noStats
  /** absent fields of `flow` and `redPacket` keep their previous values */
  flow: Partial<typeof noFlow>
  redPacket: Partial<typeof noGifts>
  bonus: typeof noBonus
  list: unknown
}

/** The member's figures up to a date. Each tab loads when it is first shown, and again only after a failure. */
export function useDataCentre() {
  const currentKey = ref<TabKey>('adv')
  const periodLabel = ref(getTodayStr())
  const userInfo = ref<CentreUser>(readUser(core.userinfo, { name: '--', level: '', status: '正常', id: '--', avatar: '' }))
  // `flow` and `redPacket` are copies because `apply` writes into them; otherwise the defaults of
  // the module would change. `stats` and `bonus` are replaced as a whole.
  const figures = reactive({
    stats: noStats,
    flow: { ...noFlow },
    redPacket: { ...noGifts },
    bonus: noBonus,
    nodeList: [] as CentreNodeRow[],
  })
  const states = reactive<Record<TabKey, '' | 'loading' | 'loaded' | 'failed'>>({ adv: '', flow: '', bonus: '', node: '' })

  // An empty payload, as used after a refusal, sets stats and bonus to zeros and empties the node
  // list, but leaves the flow figures alone, since Object.assign ignores undefined.
  const apply: Record<TabKey, (payload: Partial<Payload>) => void> = {
    adv: ({ stats = noStats }) => figures.stats = stats,
    flow: ({ flow, redPacket }) => {
      Object.assign(figures.flow, flow)
      Object.assign(figures.redPacket, redPacket)
    },
    bonus: ({ bonus = noBonus }) => figures.bonus = bonus,
    node: ({ list }) => figures.nodeList = readNodes(list),
  }

  async function fetchPanelData(key: TabKey) {
    if (states[key] === 'loading' || states[key] === 'loaded')
      return
    states[key] = 'loading'
    try {
      const reply = await core.get<ServerReply>(routes[key], key === 'flow' ? { period: periodLabel.value } : {})
      if (isRefused(reply)) {
        // Back to '' and not 'loaded', so showing the tab again sends a new request.
        states[key] = ''
        apply[key]({})
        if (key !== 'node')
          core.report(reply)
        return
      }
      const payload = nestedPayloadOf<Payload>(reply)
      // Reads the member after the wait, so replies of tabs that load side by side build on each
      // other.
      userInfo.value = readUser(payload.userInfo, userInfo.value)
      apply[key](payload)
      states[key] = 'loaded'
    }
    finally {
      // Still 'loading' here means that something threw; a refusal and a success have set their
      // own state by now.
      if (states[key] === 'loading')
        states[key] = 'failed'
    }
  }

  function show(key: TabKey) {
    currentKey.value = key
    void fetchPanelData(key)
  }

  onLoad(({ period, tab }) => {
    // Must come before `show`, which starts the request of the flow tab with this period.
    periodLabel.value = period || getTodayStr()
    // An unknown or missing tab opens 'adv'.
    show(tabs.find(({ key }) => key === tab)?.key ?? 'adv')
  })

  return { currentKey, periodLabel, userInfo, figures, states, show, retry: fetchPanelData }
}
