/** Asks for a manager's consent where the business's limits call for it. */
import { useEffect, useRef, useState } from 'react'
import { Keyboard } from 'react-native'

import type { AuditApproval } from '@/core/activity/auditEvent'
import type { RecordId } from '@/core/records/record'
import { type ApprovalFigures, type ApprovalKind, approvalLimits, needsApproval } from '@/core/till/approvals'
import { useApprovers } from '@/store/team/approvers'
import { useActingRole } from '@/store/team/capabilities'
import { useSetting } from '@/store/views/settings'
import { ApprovalSheet } from './ApprovalSheet'

export type AskedValue = ApprovalFigures & {
  /** The record that it is about. */
  readonly ref?: RecordId
}

export type PendingApproval = {
  readonly kind: ApprovalKind
  readonly value: AskedValue
  /** Counts the asks, so that each begins with a clean sheet. */
  readonly round: number
}

/** Nothing where none is needed: go on. Null when he turned back: stop. */
export type ApprovalAnswer = AuditApproval | null | undefined

type Waiting = { readonly round: number; readonly answer: (answer: ApprovalAnswer) => void }

/** The screen draws `sheet`, inside its own bottom sheet if it asks from one. */
export function useApproval() {
  const limits = approvalLimits({ pos: useSetting('pos') })
  const { role } = useActingRole()
  const approvers = useApprovers()
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  const [pending, setPending] = useState<PendingApproval>()
  const waiting = useRef<Waiting>(undefined)
  const rounds = useRef(0)

  /** Ignores what is answered for an ask that another has replaced. */
  function settle(answer: ApprovalAnswer, round = waiting.current?.round) {
    const settled = waiting.current
    if (!settled || settled.round !== round) return
    waiting.current = undefined
    setPending(undefined)
    settled.answer(answer)
  }

  useEffect(() => () => waiting.current?.answer(null), [])

  const needs = (kind: ApprovalKind, value: AskedValue = {}) =>
    needsApproval(kind, value, { limits, role, anyPin: approvers.length > 0 })

  function ask(kind: ApprovalKind, value: AskedValue = {}): Promise<ApprovalAnswer> {
    if (!needs(kind, value)) return Promise.resolve(undefined)
    Keyboard.dismiss()
    settle(null)
    rounds.current += 1
    const round = rounds.current
    return new Promise((answer) => {
      waiting.current = { round, answer }
      setPending({ kind, value, round })
    })
  }

  const sheet = (
    <ApprovalSheet
      visible={pending !== undefined}
      pending={pending}
      approvers={approvers}
      limits={limits}
      decimals={decimals}
      symbol={symbol}
      onDone={(answer) => settle(answer, pending?.round)}
    />
  )
  return { ask, needs, sheet, asking: pending !== undefined }
}
