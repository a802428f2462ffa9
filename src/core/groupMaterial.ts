import { toInteger } from '@/shared/values'
import { post } from './requests'
import { state } from './state'

interface GroupMaterialState {
  /** 1 open, 2 expired */
  status: number
  [field: string]: unknown
}

/** Whether a group has the tools bundle: material library, group points, group courses. */
export async function checkGroupMaterialOpen(gid: number | string): Promise<{ open: boolean, reply: GroupMaterialState }> {
  const id = toInteger(gid)
  if (!id)
    return { open: false, reply: { status: 0 } }
  const reply = await post<GroupMaterialState>('groupmaterial/isOpen', { gid: id, uid: state.userinfo.uid })
  return { open: reply?.status === 1, reply }
}
