/*
 * Holds the shortcut buttons above the editor together with the dialogs that manage them. The
 * saved menu is turned into an editable list once the conversation has loaded; edits stay local
 * until saveMenu posts the whole list. Taps go through handleMenuClick, which prefers named
 * actions to addresses. Changes replace the array instead of altering it, on which both the
 * shallow ref and the check in saveMenu depend.
 */
import { computed, ref, shallowRef, watch } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { openBrowser } from '@/platform/device'
import { showModal } from '@/platform/ui'
import { useOpenConversation } from '../screen/openConversation'
import type { ShortcutMenuItem } from './chatMenus.dto'
import { movedMenu, shortcutMenus } from './menus'
import { useGroupTools } from './useGroupTools'

export function useMenus() {
  const { chat } = useOpenConversation()
  const menus = shallowRef<ShortcutMenuItem[]>([])
  const showManageModal = ref(false)
  const showAddModal = ref(false)
  const { busy: saving, runExclusive } = useBusy()

  const isGroup = computed(() => chat.type === 'group' && chat.data.group.id > 0)
  const isFounder = () => chat.data.group.uid === chat.owner
  // Entries without a status are left out, just like those with 0.
  const shown = computed(() => menus.value.filter(({ status }) => status))
  const tools = useGroupTools(chat, isFounder)
  // A plain variable is enough, because it is only read when the provider button is tapped.
  let providerOwnerUid = 0

  // Only after the first load, so that a reload doesn't overwrite unsaved changes.
  watch(() => chat.inited, (inited) => {
    if (!inited)
      return
    const { menu, group, owner_is_provider, provider_owner_uid } = chat.data
    const isFounderProvider = owner_is_provider ?? false
    // Falls back to the founder's uid when the server names no provider; 0 means that the group
    // has none.
    providerOwnerUid = isFounderProvider ? provider_owner_uid || group.uid : 0
    menus.value = shortcutMenus({ menu, gid: isGroup.value ? group.id : 0, founder: group.uid, isFounderProvider }, chat.owner)
  }, { immediate: true })

  function openProviderTrade() {
    if (!isGroup.value)
      core.toast('当前会话不支持')
    else if (isFounder())
      core.navito('provider/transactions')
    else if (providerOwnerUid > 0)
      core.navito('provider/detail', { uid: providerOwnerUid })
    else
      core.toast('暂时无法进入，请稍后重试')
  }

  function openGroupQrcodeLockFan() {
    if (isGroup.value)
      core.navito('group/group_qrcode', { gid: chat.chatid })
    else
      core.toast('当前会话不支持')
  }

  // The actions that a saved entry may name. Adding one here makes it available to entered menus
  // as well.
  const openers: Record<string, () => unknown> = {
    openGroupnotice: () => { chat.showmodal = 'groupnotice' },
    openGroupinfo: () => core.navito('group/detail', { gid: chat.chatid }),
    openWaiting: () => showModal({ content: '功能开发中，敬请期待', confirmText: '我知道了', showCancel: false }),
    openGroupCourse: tools.openGroupCourse,
    openMaterial: tools.openMaterial,
    openPoints: tools.openPoints,
    openInvite: () => core.navito('/page-group/invite', { gid: chat.chatid, mode: 'personal' }),
    openGroupQrcodeLockFan,
    openProviderTrade,
    openAddModal: () => { showAddModal.value = true },
    selectOpenTime: tools.selectOpenTime,
  }

  function handleMenuClick({ id, action = '', url }: ShortcutMenuItem) {
    // Courses are recognised by id before the action is looked at, so their saved action and url
    // don't matter in a group.
    if (id === 'course' && isGroup.value)
      return tools.openGroupCourse()
    // Own keys only, since an action such as toString would otherwise find an inherited function.
    if (Object.hasOwn(openers, action))
      return openers[action]!()
    if (!url)
      return core.toast('暂无链接')
    // Reached only when the entry has a url but no known action. The saved url isn't used; the
    // library opens for the current group.
    if (id === 'material')
      return chat.data.group.id ? core.navito('material/index', { gid: chat.data.group.id }) : core.toast('群ID缺失')
    // The address is untrusted, because managers can enter it.
    return /^https?:\/\//i.test(url) ? openBrowser(url) : core.openPeerLink(url) || core.toast('暂无链接')
  }

  // At the ends of the list movedMenu returns the same array, so nothing is rendered again.
  const moveMenu = (id: ShortcutMenuItem['id'], direction: 'up' | 'down') => { menus.value = movedMenu(menus.value, id, direction) }
  const isProviderMenuLocked = ({ id }: ShortcutMenuItem) => id === 'provider' && !isFounder()

  function toggleMenu(menu: ShortcutMenuItem) {
    // The switch is refused for everyone but the founder.
    if (isProviderMenuLocked(menu))
      core.toast('仅群主可修改服务商入口')
    else
      menus.value = menus.value.map(item => item.id === menu.id ? { ...item, status: item.status ? 0 : 1 } : item)
  }

  const saveMenu = () => runExclusive(async () => {
    // Kept for the comparison after the reply. If the list was edited while saving, it is a
    // different array by then, and the dialog stays open so that the newer edits can be saved too.
    const menu = menus.value
    try {
      const reply = await core.post<ServerReply>('dialog/savemenu', { cid: chat.chatid, menu }, { quiet: true })
      if (reply?.type === 'error')
        core.toast(String(reply.message || '保存失败，请重试'))
      else if (menu === menus.value)
        showManageModal.value = false
    }
    catch {
      core.toast('网络异常，保存失败')
    }
  })

  function confirmAdd(name: string, url: string) {
    if (!name.trim()) {
      core.toast('请输入名称')
      return
    }
    // The current time in milliseconds serves as the new entry's id, a number unlike the built-in
    // text ids.
    menus.value = [...menus.value, { id: Date.now(), name: name.trim(), url: url.trim(), icon: 'cuIcon-apps', color: 'text-blue' }]
    showAddModal.value = false
    core.toast('添加成功', undefined, 'success')
  }

  return { chat, menus, shown, isGroup, tools, showManageModal, showAddModal, saving, handleMenuClick, moveMenu, isProviderMenuLocked, toggleMenu, saveMenu, confirmAdd }
}
