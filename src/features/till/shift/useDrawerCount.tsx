/*
 * Runs the blind count of a drawer in two steps: the typed text is first fixed as a number, and
 * only then are the expected cash and the difference shown and the shift closed. Colleagues chosen
 * as having shared the drawer feed back into what it should hold, and so into the difference.
 * Closing first gets consent for whatever is missing, including cash that drivers still carry, and
 * then writes the shift. The caller gets the form and the button as separate elements, both driven
 * by the same state.
 */
import { useState } from 'react'

import { closeShift } from '@/books/till/shifts'
import type { Shift } from '@/core/money/shift'
import { type MoneyAmount, parseMoney } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { type ApprovalAnswer, useApproval } from '@/features/till/approval/useApproval'
import { useActingUid } from '@/store/team/capabilities'
import { useDriverHoldings, useShiftDrivers } from '@/store/views/food'
import { useSetting } from '@/store/views/settings'
import { useDrawer, useFoundInDrawer } from '@/store/views/staff'
import { Button } from '@/ui/controls/Button'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { alertRefusal } from '@/ui/notices/refusals'
import { LoadingCard } from '@/ui/page/LoadingCard'
import { BalanceCard } from '@/ui/panels/figures'
import { Muted } from '@/ui/text/Muted'
import { CashCard } from './CashCard'
import { Difference } from './Difference'
import { askToLeaveCash, HeldCash } from './HeldCash'
import { ShiftDrivers } from './ShiftDrivers'
import { StandIns } from './StandIns'
import { shiftDay } from './shownShift'

/**
 * Counts the drawer of an open shift and closes it. What the drawer should hold is told only when the count is fixed:
 * nobody must count towards it. The page or sheet around it draws `form`, and `action` at its foot.
 */
export function useDrawerCount(shift: Shift) {
  const decimals = useSetting('decimals')
  const [sharedWith, setSharedWith] = useState<readonly string[]>([])
  // The local choice replaces the shift's own sharedWith, so the expected cash is worked out anew
  // with each switch, before anything is saved.
  const drawer = useDrawer({ ...shift, sharedWith })
  // Stays undefined while loading, which is different from an empty list: the closing button waits
  // for it, since until then nobody knows what the drivers carry.
  const holdings = useDriverHoldings()?.filter(({ total }) => total > 0)
  const drivers = useShiftDrivers(shift)
  const approval = useApproval()
  const { isBusy, run } = useOneAtATime()
  const [text, setText] = useState('')
  const [counted, setCounted] = useState<MoneyAmount>()
  // Negative is short, positive is over: 9_500 counted against 10_000 expected gives -500. It is 0
  // as long as there is no count or no drawer yet.
  const difference = drawer && counted !== undefined ? counted - drawer.expected : 0
  const found = useFoundInDrawer(shift, difference, useActingUid())
  const isBlank = text.trim() === ''
  const held = sumOf(holdings, ({ total }) => total)

  const compare = () => {
    // Once set, the count is never cleared here and the field turns read-only, so it can't be
    // adjusted after the expected sum is seen.
    if (!isBlank) setCounted(parseMoney(text, decimals))
  }

  /** Null when he turns back. What the drivers carry is missing from the drawer as much as a shortfall is. */
  const consentTo = async (shortfall: MoneyAmount): Promise<ApprovalAnswer> => {
    // Cash that is over doesn't make up for what the drivers hold. With 2_000 held, a shortfall of
    // 500 gives 2_500, while 300 over arrives as -300 and still gives 2_000.
    const missing = { amount: Math.max(0, shortfall) + held, ref: shift.id }
    // Where no approval is needed for this sum, a plain question about the drivers' cash is
    // enough. Undefined means go on without an approval, null means stop.
    if (holdings && held > 0 && !approval.needs('shortfall', missing)) {
      return (await askToLeaveCash({ holdings, decimals })) ? undefined : null
    }
    return missing.amount > 0 ? approval.ask('shortfall', missing) : undefined
  }

  const close = () =>
    run(async () => {
      if (counted === undefined || !drawer) return
      try {
        const granted = await consentTo(-found)
        // As he has read it: what is corrected in earlier shifts from now on changes it no more.
        if (granted !== null) {
          // The expected sum is derived from the difference on screen: 9_500 counted with -500
          // found saves 10_000. This keeps count, expectation and difference consistent with one
          // another.
          await closeShift(shift.id, counted, counted - found, { approval: granted, sharedWith })
        }
      } catch (error) {
        alertRefusal(error, 'تعذّر إقفال الوردية')
      }
    })

  // One button in two stages: it first fixes the count, then closes the shift. The second stage
  // waits for both the drawer and the drivers' holdings, as consent is worked out from both.
  const action =
    counted === undefined ? (
      <Button disabled={isBlank} onPress={compare}>
        احسب الفرق
      </Button>
    ) : (
      <Button busy={isBusy} disabled={!drawer || !holdings} onPress={close}>
        {held > 0 ? 'أقفل برمز الموافقة' : 'إقفال الوردية'}
      </Button>
    )

  const form = (
    <>
      {holdings && held > 0 && <HeldCash holdings={holdings} decimals={decimals} />}
      <BalanceCard label="رصيد البداية" amount={shift.float}>
        <Muted>{`فُتحت ${shiftDay(shift)}`}</Muted>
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
          <>
            <StandIns shift={shift} found={found} chosen={sharedWith} onChange={setSharedWith} />
            <Difference drawer={drawer} counted={counted} found={found} drawerOpens={shift.drawerOpens} />
          </>
        ) : (
          <LoadingCard />
        ))}
      {drivers && drivers.length > 0 && <ShiftDrivers drivers={drivers} decimals={decimals} />}
      {approval.sheet}
    </>
  )
  return { form, action, isBusy }
}
