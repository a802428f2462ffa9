/*
 * Reads a card from the page's `Data` parameter, completes it with `withCardDefaults` and hands it
 * to the card record that the caller gets back.
 */
import { core } from '@/core'
import { decoded } from '@/platform/decoded'
import { onLoad } from '@/platform/pages'
import { positiveInteger } from '@/shared/positiveInteger'
import { isRecord } from '@/shared/values'
import type { MemberProfile } from '../index/member.dto'
import { withCardDefaults } from '../index/profile'
import { useCardRecord } from '../index/useCardRecord'

function readCard(text = ''): MemberProfile | undefined {
  // An exception from decoding, parsing or filling in gives undefined, as does a card without a
  // positive uid, so onLoad has a single failure to handle.
  try {
    const record: unknown = JSON.parse(decoded(text))
    const card = isRecord(record) ? withCardDefaults(record) : undefined
    return card && positiveInteger(card.member.uid) ? card : undefined
  }
  catch {
    return undefined
  }
}

/** The card that the previous page passed in the query, to edit it here. */
export function useCardCopy() {
  const record = useCardRecord()

  onLoad(({ Data }) => {
    const card = readCard(Data)
    if (card)
      record.show(card)
    else
      core.toast('信息不存在', 'back')
  })

  return record
}
