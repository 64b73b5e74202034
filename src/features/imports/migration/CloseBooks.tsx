/*
 * Lets the user lock the books through a chosen day, reopen them, and see whether sealed balances
 * have changed. Picking a day computes a trial balance from the journal and stores it with the
 * closing. The latest closing still in force is then compared with the current journal, and any
 * drift adds a red row that leads to the accounting page. Closing and reopening share one guard,
 * so they cannot overlap.
 */
import { router } from 'expo-router'
import { useMemo, useState } from 'react'
import { StyleSheet } from 'react-native'

import { closeBooks, reopenBooks } from '@/books/frame/periodLock'
import { sealDrift } from '@/core/accounting/statements/sealDrift'
import { trialBalance } from '@/core/accounting/statements/trialBalance'
import { counted, NOUNS } from '@/core/values/counted'
import { formatDay, type IsoDay, isoDay } from '@/core/values/days'
import { useCapabilities } from '@/store/team/capabilities'
import { useSetting } from '@/store/views/settings'
import { useJournal } from '@/store/views/statements'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { alertRefusal } from '@/ui/notices/refusals'
import { DayPicker } from '@/ui/pickers/DayPicker'
import { Group, Section } from '@/ui/settings/Group'
import { Row } from '@/ui/settings/rows'
import { Muted } from '@/ui/text/Muted'

/** Closes the books through a day with the balances of that day, and tells when one of them has moved since. */
export function CloseBooks() {
  const can = useCapabilities()
  const closedThrough = useSetting('booksClosedThrough')
  const dateFormat = useSetting('dateFormat')
  // Searches from the end for a closing that was not reopened. With closings A, B and C where only
  // C carries reopenedAt, B is the seal.
  const seal = useSetting('bookClosings')?.findLast(({ reopenedAt }) => !reopenedAt)
  const journal = useJournal()
  // Zero can mean no drift, but also no seal or a journal that is not there yet; the warning row
  // stays hidden in each case. Memoised, as the comparison takes in the whole journal.
  const drifted = useMemo(() => (seal && journal ? sealDrift(seal, journal).length : 0), [seal, journal])
  const [isPicking, setPicking] = useState(false)
  const { run } = useOneAtATime()

  // Catches inside run, so a refusal becomes an alert and does not escape as an unhandled
  // rejection.
  const attempt = (work: () => Promise<void>) => run(() => work().catch((error) => alertRefusal(error)))

  function close(day: IsoDay): void {
    // Closes the picker before the work starts, so an alert about a refusal is not raised over it.
    setPicking(false)
    // Without the journal the closing would hold no balances.
    if (journal) attempt(() => closeBooks(day, trialBalance(journal, undefined, day).rows))
  }

  return (
    <>
      <Section>إقفال الدفاتر</Section>
      <Group>
        <Row
          icon="lock-keyhole"
          label="الدفاتر مقفلة حتى"
          value={closedThrough ? formatDay(closedThrough, dateFormat) : 'غير مقفلة'}
          disabled={!journal}
          onPress={() => setPicking(true)}
        />
        {drifted > 0 && (
          <Row
            divided
            tone="danger"
            label="تغيّرت أرقام بعد الإقفال"
            value={counted(drifted, NOUNS.account)}
            onPress={() => router.push('/accounting')}
          />
        )}
        {closedThrough && can.reopenBooks && (
          <Row divided tone="danger" label="افتح الفترة" onPress={() => attempt(reopenBooks)} />
        )}
      </Group>
      <Muted size={12} style={styles.note}>
        بعد الإقفال لا يُقبل أي تغيير بتاريخ داخل الفترة: لا فاتورة ولا دفعة ولا مصروف ولا قيد تسوية، ولا حتى
        حذف حركة قديمة. فرقم سبق أن قُدّم لا يتحرك بعد تقديمه.
      </Muted>
      <DayPicker
        visible={isPicking}
        title="الدفاتر مقفلة حتى"
        flow={false}
        value={closedThrough ?? isoDay()}
        onClose={() => setPicking(false)}
        onPick={close}
      />
    </>
  )
}

const styles = StyleSheet.create({ note: { marginTop: 8, paddingHorizontal: 2 } })
