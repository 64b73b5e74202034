/*
 * Lists the statements of a fund and lets a record without its invoice be deleted. Each statement
 * is drawn either as a row that opens it or as an incomplete record, depending on its orphan mark
 * and on whether the first load is still running. Deleting goes through removeFundStatement, and a
 * failure is shown as an alert.
 */
import { removeFundStatement } from '@/books/projects/fund/statements'
import { fundSheetView } from '@/core/projects/fund/fundSheet'
import { type FundStatement, fundStatementTitle } from '@/core/projects/fund/fundStatement'
import type { RecordId } from '@/core/records/record'
import { formatDayShort } from '@/core/values/days'
import { openStatement } from '@/features/projects/fund/openStatement'
import { useMayManageContracts } from '@/features/projects/useMayManageContracts'
import { useFirstLoadActive } from '@/store/sync/progress'
import { useCapabilities } from '@/store/team/capabilities'
import { useFundStatements } from '@/store/views/funds'
import { useMoneyText } from '@/store/views/moneyText'
import { IconButton } from '@/ui/controls/IconButton'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { alertRefusal } from '@/ui/notices/refusals'
import { Panel } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Amount } from '@/ui/text/Amount'
import { useTheme } from '@/ui/theme/ThemeProvider'

export function FundStatements({ projectId }: { projectId: RecordId }) {
  const statements = useFundStatements(projectId)
  // While the books still arrive on this device, its invoice may only not be here yet.
  const isArriving = useFirstLoadActive()
  // Covers both a list that is not loaded yet and an empty one, so the panel doesn't appear with a
  // count of 0.
  if (!statements?.length) return null
  return (
    <Panel title="الكشوف" icon="document-text" count={statements.length}>
      {statements.map((statement) =>
        statement.orphan && !isArriving ? (
          <Orphan key={statement.id} statement={statement} />
        ) : (
          <Statement key={statement.id} statement={statement} />
        ),
      )}
    </Panel>
  )
}

/**
 * A row for a statement that counts. It also stands for an orphan during the first load, so nobody
 * is offered to delete a record whose invoice is still on its way.
 */
function Statement({ statement }: { statement: FundStatement }) {
  const written = useMoneyText()
  const { closeAccounts } = useCapabilities()
  // The sum requested joins the day in the subtitle when there is one; a missing or zero request
  // leaves the day alone. The total at the end of the row is worked out by fundSheetView from the
  // statement.
  const { id, number, date, final, requested } = statement
  // Without closeAccounts the row gets no onPress, so the statement can be read in the list but
  // not opened.
  return (
    <PanelRow
      title={final ? `${fundStatementTitle(number)} · الأخير` : fundStatementTitle(number)}
      subtitle={requested ? `${formatDayShort(date)} · طلب عهدة ${written(requested)}` : formatDayShort(date)}
      trailing={<Amount value={fundSheetView(statement).total} />}
      onPress={closeAccounts ? () => openStatement(id) : undefined}
    />
  )
}

/** Its invoice is gone. It counts again when that comes back from the trash. */
function Orphan({ statement: { id, number } }: { statement: FundStatement }) {
  const { c } = useTheme()
  // Those who may not manage contracts still see the warning, without the button.
  const mayManage = useMayManageContracts()
  const { isBusy, run } = useOneAtATime()
  // The run hook keeps a second press from starting another deletion while the first is busy. The
  // error is caught inside the job, so a refusal ends in the alert and not in an unhandled
  // rejection.
  const remove = () => run(() => removeFundStatement(id).catch((error) => alertRefusal(error, 'تعذّر الحذف')))
  return (
    <PanelRow
      title="سجل غير مكتمل"
      titleColor={c.warn}
      subtitle={`${fundStatementTitle(number)} · فاتورته حُذفت أو لم تُحفظ، فلا يُحسب في شيء`}
      subtitleLines={2}
      trailing={
        mayManage && (
          <IconButton label="احذف السجل" disabled={isBusy} onPress={remove}>
            <FlatIcon name="trash-bin-trash" size={18} color={c.debt} />
          </IconButton>
        )
      }
    />
  )
}
