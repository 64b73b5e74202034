/*
 * Lists the cheques that want attention on the home page, narrowed by chequesDue from all the
 * cheques in the store. Each row gets its menu from useChequeRowActions, and the full list is one
 * press away once the rows run out.
 */
import { router } from 'expo-router'
import { useMemo } from 'react'

import { CHEQUE_KIND_LABEL, chequesDue } from '@/core/money/cheques'
import type { IsoDay } from '@/core/values/days'
import { useChequeRowActions } from '@/features/money/cheques/useChequeRowActions'
import { useCheques } from '@/store/views/lists'
import { DateBadge } from '@/ui/panels/DateBadge'
import { Footer } from '@/ui/panels/Footer'
import { Panel } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Amount } from '@/ui/text/Amount'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { dueWords } from './rowLines'

/**
 * The badge counts all that are due while the rows stop here: with 6 due it says 6, draws 4 and
 * adds the footer. With exactly 4 there is no footer.
 */
const SHOWN = 4

/** The cheques that are overdue or fall due within the week, in either direction. */
export function DueChequesPanel({ today }: { today: IsoDay }) {
  const { c } = useTheme()
  const cheques = useCheques()
  const due = useMemo(() => chequesDue(cheques, today), [cheques, today])
  const recordOf = useChequeRowActions()
  if (due.length === 0) return null
  return (
    <Panel title="صكوك تستحق" icon="calendar-date" tone="warn" count={due.length}>
      {due.slice(0, SHOWN).map((cheque) => {
        // The comparison is strict, so a cheque that falls due today is not late yet and keeps the
        // plain subtitle colour.
        const isLate = cheque.dueDate < today
        return (
          <PanelRow
            key={cheque.id}
            recordId={cheque.id}
            record={recordOf(cheque)}
            leading={<DateBadge iso={cheque.dueDate} late={isLate} />}
            title={cheque.partyName || 'بدون اسم'}
            subtitle={`${CHEQUE_KIND_LABEL[cheque.kind]} · ${dueWords(cheque.dueDate, today)}`}
            subtitleColor={isLate ? c.debt : undefined}
            trailing={<Amount value={cheque.amount} tone={cheque.kind === 'received' ? c.paid : c.debt} />}
          />
        )
      })}
      {due.length > SHOWN && <Footer label="سجل الصكوك" onPress={() => router.push('/cheques')} />}
    </Panel>
  )
}
