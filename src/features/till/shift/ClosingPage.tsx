import { useState } from 'react'

import { closeShift } from '@/books/till/shifts'
import type { Shift } from '@/core/money/shift'
import { type MoneyAmount, parseMoney } from '@/core/values/money'
import { useApproval } from '@/features/till/approval/useApproval'
import { useSetting } from '@/store/views/settings'
import { useDrawer } from '@/store/views/staff'
import { Button } from '@/ui/controls/Button'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { alertRefusal } from '@/ui/notices/refusals'
import { LoadingCard } from '@/ui/page/LoadingCard'
import { BalanceCard } from '@/ui/panels/figures'
import { Muted } from '@/ui/text/Muted'
import { CashCard } from './CashCard'
import { Difference } from './Difference'
import { ShiftPage } from './ShiftPage'
import { openingDay } from './shownShift'

/** What the drawer should hold is told only when the count is fixed: the cashier must not count towards it. */
export function ClosingPage({ shift, recent }: { shift: Shift; recent: readonly Shift[] }) {
  const decimals = useSetting('decimals')
  const drawer = useDrawer()
  const approval = useApproval()
  const { isBusy, run } = useOneAtATime()
  const [text, setText] = useState('')
  const [counted, setCounted] = useState<MoneyAmount>()
  const isBlank = text.trim() === ''

  const compare = () => {
    if (!isBlank) setCounted(parseMoney(text, decimals))
  }

  const close = () =>
    run(async () => {
      if (counted === undefined || !drawer) return
      const { expected } = drawer
      const shortfall = expected - counted
      try {
        const granted =
          shortfall > 0 ? await approval.ask('shortfall', { amount: shortfall, ref: shift.id }) : undefined
        if (granted !== null) await closeShift(shift.id, counted, expected, undefined, granted)
      } catch (error) {
        alertRefusal(error, 'تعذّر إقفال الوردية')
      }
    })

  return (
    <>
      <ShiftPage
        subtitle="الدرج مفتوح باسمك"
        recent={recent}
        action={
          counted === undefined ? (
            <Button disabled={isBlank} onPress={compare}>
              احسب الفرق
            </Button>
          ) : (
            <Button busy={isBusy} disabled={!drawer} onPress={close}>
              إقفال الوردية
            </Button>
          )
        }
      >
        <BalanceCard label="رصيد البداية" amount={shift.float}>
          <Muted>{`فُتحت ${openingDay(shift)}`}</Muted>
        </BalanceCard>
        <CashCard
          label="ما عددته"
          question="عُدّ النقد في الدرج واكتب ما وجدته. لا يظهر المتوقَّع قبل ذلك، حتى يكون العدّ عدًّا حقيقيًا."
          value={text}
          onChangeText={setText}
          onDone={compare}
          readOnly={counted !== undefined}
        />
        {counted !== undefined &&
          (drawer ? (
            <Difference drawer={drawer} counted={counted} drawerOpens={shift.drawerOpens} />
          ) : (
            <LoadingCard />
          ))}
      </ShiftPage>
      {approval.sheet}
    </>
  )
}
