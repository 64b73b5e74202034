/*
 * Shows one person as a row: the name, a summary of the open loans and the amounts per currency.
 * One overdue loan is enough to colour the summary as debt, even when the others are not late.
 */
import type { PersonDebts } from '@/core/personal/debts'
import type { PersonalLoan } from '@/core/personal/loans'
import { NO_ROWS } from '@/core/records/lists'
import { DebtWords } from '@/features/personal/pieces/DebtWords'
import { personActions } from '@/features/personal/rowActions/personActions'
import { useCurrentDay } from '@/store/views/currentDay'
import { PanelRow } from '@/ui/panels/PanelRow'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { personInWords } from './standing'

/**
 * open may be undefined because it comes from a map lookup that can miss. The default in
 * PersonLine then makes it an empty list.
 */
type PersonLineProps = { person: PersonDebts; open: readonly PersonalLoan[] | undefined }

export function PersonLine({ person, open = NO_ROWS }: PersonLineProps) {
  const { c } = useTheme()
  const today = useCurrentDay()
  return (
    <PanelRow
      recordId={person.key}
      record={personActions(person)}
      title={person.name}
      subtitle={personInWords(person, open, today)}
      subtitleLines={2}
      subtitleColor={open.some(({ overdue }) => overdue) ? c.debt : undefined}
      trailing={<DebtWords owes={person.owes} />}
    />
  )
}
