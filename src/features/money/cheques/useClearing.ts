/** The way of a cheque to its payment: first whose account takes it, where the cheque does not say. */
import { router } from 'expo-router'
import { useEffect, useEffectEvent, useState } from 'react'

import { type Cheque, isOpenCheque } from '@/core/money/cheques'
import type { RecordId } from '@/core/records/record'
import { showAlert } from '@/platform/device/alerts'
import { storedRow, useRecord } from '@/store/state/snapshot'
import { getCapabilities } from '@/store/team/capabilities'
import { CHEQUE_PARTY } from './chequeParties'

type Clearing = { readonly cheque: Cheque; readonly partyId?: RecordId }

/** `askedId` is a cheque that another page has sent here to be cleared. */
export function useClearing(askedId: RecordId | undefined, onAsksParty: () => void) {
  const [clearing, setClearing] = useState<Clearing>()

  const start = (cheque: Cheque) => {
    const { managePayments, manageExpenses } = getCapabilities()
    if (!(cheque.kind === 'received' ? managePayments : manageExpenses)) {
      showAlert({ title: 'لا يمكن ذلك', message: 'صرف الصك يُسجَّل من خلال دفعة، وتسجيلها ليس ضمن صلاحياتك.' })
      return
    }
    const partyId = livingPartyOf(cheque)
    setClearing({ cheque, partyId })
    if (!partyId) onAsksParty()
  }

  const asked = useRecord('cheques', askedId)
  const answer = useEffectEvent((cheque: Cheque) => {
    router.setParams({ cheque: undefined })
    if (isOpenCheque(cheque)) start(cheque)
  })
  useEffect(() => {
    if (asked) answer(asked)
  }, [asked])

  return {
    clearing,
    start,
    chooseParty: (partyId: RecordId) => setClearing(clearing && { ...clearing, partyId }),
    end: () => setClearing(undefined),
  }
}

/** A cheque outlives a party that is deleted, and no money may go to an account that is gone. */
function livingPartyOf({ kind, partyId }: Cheque): RecordId | undefined {
  return partyId && storedRow(`${CHEQUE_PARTY[kind].type}s`, partyId)?.id
}
