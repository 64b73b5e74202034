/** Paying an employee: his salary, from which an advance may be taken back, or an advance. */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { PayrollKind } from '@/core/staff/payroll'
import { Button } from '@/ui/controls/Button'
import { Muted } from '@/ui/text/Muted'
import { PayForm } from './PayForm'
import { type Payee, USUALLY_PAID } from './usePayForm'

type PayActionsProps = {
  payee: Payee
  /** False for one who left: nobody pays him by mistake. */
  active: boolean
  /**
   * Opens one form straight away, as if its button had been pressed. It is read on the first
   * render only and ignored when `active` is false.
   */
  startWith?: PayrollKind
}

export function PayActions({ payee, active, startWith }: PayActionsProps) {
  // Undefined means that the two buttons are drawn. Later changes of `active` or `startWith`
  // neither open nor close a form.
  const [kind, setKind] = useState(active ? startWith : undefined)
  // Held here and not in `PayForm`, which is unmounted on closing, so that a second payment starts
  // from the method, account and project of the last.
  const [paidFrom, setPaidFrom] = useState(USUALLY_PAID)

  if (kind) {
    return (
      <PayForm
        kind={kind}
        payee={payee}
        proposed={paidFrom}
        onClose={(last) => {
          // Runs after a cancelled form too, so a method chosen there is still proposed next time.
          setPaidFrom(last)
          setKind(undefined)
        }}
      />
    )
  }
  return (
    <View style={styles.actions}>
      <View style={styles.pair}>
        <Button disabled={!active} onPress={() => setKind('salary')} style={styles.half}>
          صرف راتب
        </Button>
        <Button variant="secondary" disabled={!active} onPress={() => setKind('advance')} style={styles.half}>
          سلفة
        </Button>
      </View>
      {!active && <Muted>هذا الموظف غادر العمل. أعده من «تعديل» لتسجيل دفعة له.</Muted>}
    </View>
  )
}

const styles = StyleSheet.create({
  actions: { gap: 8 },
  pair: { flexDirection: 'row', gap: 10 },
  half: { flex: 1 },
})
