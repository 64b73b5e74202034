import { useMemo } from 'react'
import { Keyboard } from 'react-native'

import type { FlowScopeRecord } from './entries'
import { useFlowScope } from './FlowScope'
import { recentTouch } from './lastTouch'
import type { Measurable } from './measure'
import { continueAfter } from './walk'

/** How long the walk waits for a picker's sheet to leave. */
export const SHEET_GONE_MS = { bottom: 320, page: 120 } as const

export type ChoiceFlow = {
  /**
   * The picker opens. Without an `anchor` it goes on from what was last touched or reached. `reached` says
   * that the walk opened it; `keepKeyboard` is for a sheet that focuses its own search field at once.
   */
  readonly arm: (anchor?: Measurable | null, reached?: boolean, keepKeyboard?: boolean) => void
  /** The user chose: on to the next empty field. */
  readonly picked: () => void
  /** It closed without a choice: on to the very next field, if it was the walk that opened it. */
  readonly closed: (force?: boolean) => void
}

/** Lets the walk go on by itself after a picker. Call it beside the picker's sheet, not inside. */
export function useChoiceFlow(kind: keyof typeof SHEET_GONE_MS): ChoiceFlow {
  const scope = useFlowScope()
  return useMemo(() => choiceFlowIn(scope, SHEET_GONE_MS[kind]), [scope, kind])
}

function choiceFlowIn(scope: FlowScopeRecord | undefined, delay: number): ChoiceFlow {
  let armed: { readonly anchor: Measurable | undefined; readonly reached: boolean } | undefined

  return {
    arm(anchor, reached = false, keepKeyboard = false) {
      const touch = anchor ? undefined : recentTouch()
      armed = { anchor: anchor ?? touch?.node, reached: reached || Boolean(touch?.reached) }
      if (!keepKeyboard) Keyboard.dismiss()
    },
    picked() {
      if (armed) continueAfter({ scope, anchor: armed.anchor, reason: 'picked', delay })
      armed = undefined
    },
    closed(force = false) {
      if (armed?.reached) continueAfter({ scope, anchor: armed.anchor, reason: 'skipped', delay, force })
      armed = undefined
    },
  }
}
