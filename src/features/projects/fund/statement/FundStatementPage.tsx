/** One fund statement as the client gets it, or the whole fund to date, which bills nothing. */
import { StyleSheet, View } from 'react-native'

import { type FundStatement, fundStatementTitle } from '@/core/projects/fund/fundStatement'
import type { RecordId } from '@/core/records/record'
import { formatDayShort } from '@/core/values/days'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { DocSendBar } from '@/features/print/DocSendBar'
import { fundJob, runningFundJob } from '@/features/print/projectJobs'
import { usePrinting } from '@/features/print/usePrinting'
import { fundReading } from '@/features/projects/fund/fundReading'
import { useFundStatement } from '@/store/views/funds'
import { useMoneyText } from '@/store/views/moneyText'
import { useSetting } from '@/store/views/settings'
import { Gated } from '@/ui/page/Gated'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { BalanceCard } from '@/ui/panels/figures'
import { PanelList } from '@/ui/panels/PanelList'
import { Sheet, StatementRow } from '@/ui/panels/statement'
import { Day } from '@/ui/text/Day'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { Incomplete, StatementLinks } from './StatementInvoice'
import { StatementLineRow } from './StatementLineRow'
import { statementLines } from './statementLines'

const TITLE = 'كشف العهدة'
const GONE = { title: 'هذا الكشف غير موجود', body: 'ربما حُذف من جهاز آخر.' } as const

type StatementProps = { statement: FundStatement }

/**
 * Number 0 stands for the whole fund to date. The wording, the print job and the send bar below
 * turn on this test.
 */
const isRunning = ({ number }: FundStatement) => number === 0

/**
 * The gate stands outside StatementOf, so the statement is looked up in a child of Gated and not
 * in the page itself.
 */
export function FundStatementPage({ id }: { id: RecordId }) {
  return (
    <Gated can="closeAccounts" title={TITLE}>
      <StatementOf id={id} />
    </Gated>
  )
}

function StatementOf({ id }: { id: RecordId }) {
  const statement = useFundStatement(id)
  // null means that there is no such statement and gets the GONE text, while undefined passes no
  // `empty`, so it is not reported as deleted. The parts below can rely on having a statement.
  if (!statement) return <StatePage title={TITLE} empty={statement === null ? GONE : undefined} />

  const { number, customerName, projectName, lines } = statement
  // Used as the panel's hint only when `lines` is empty. Without costs the list still has rows,
  // because statementLines keeps its sums even at zero, so this text can't be left to the list's
  // own `empty`.
  const noCosts = isRunning(statement) ? 'لم يُصرف شيء من العهدة بعد.' : 'لا مصروفات جديدة في هذا الكشف.'
  return (
    <Screen>
      <PageHeader title={fundStatementTitle(number)} subtitle={`${customerName} · ${projectName}`} back />
      <PanelList
        rows={statementLines(statement)}
        keyOf={({ key }) => key}
        panel={{
          title: isRunning(statement) ? 'المصروفات حتى تاريخه' : 'مصروفات هذا الكشف',
          hint: lines.length === 0 ? noCosts : undefined,
          count: undefined,
        }}
        head={<Head statement={statement} />}
        foot={<Foot statement={statement} />}
        empty={null}
      >
        {(line) => <StatementLineRow line={line} />}
      </PanelList>
    </Screen>
  )
}

function Head({ statement }: StatementProps) {
  const { id, customerId } = statement
  // The running statement is handed over whole, while a numbered one is printed by its id. The
  // same test leaves `wa` out of the send bar for the running one.
  const printing = usePrinting(
    (target) => (isRunning(statement) ? runningFundJob(statement, target) : fundJob(id, target)),
    'مشاركة كشف العهدة',
  )
  return (
    <View style={styles.head}>
      <DocSendBar
        paper="a4"
        printing={printing}
        failure="تعذّر تجهيز الكشف. حاول مجددًا."
        wa={isRunning(statement) ? undefined : { kind: 'fund', id, customerId }}
      />
      {isRunning(statement) && (
        <Muted>
          العهدة كلها حتى اليوم: ما استُلم، وكل ما صُرف بنودًا، وما بقي. لا يُصدر فاتورة ولا يغيّر شيئًا في
          الحسابات.
        </Muted>
      )}
      <Incomplete statement={statement} />
      <Standing statement={statement} />
      <MoneyIn statement={statement} />
    </View>
  )
}

function Standing({ statement: { left, date, requested } }: StatementProps) {
  const { c } = useTheme()
  const written = useMoneyText()
  // An overspent fund is not shown with a minus: fundReading turns -700 left into 700, and the
  // label and tone tell which way it goes. The label and the amount must therefore come from the
  // same call.
  const { label, amount, tone } = fundReading(left)
  // Without a tone no colour is passed to the card. A `requested` of zero is treated like none, so
  // the card never asks for a new batch of nothing.
  return (
    <BalanceCard label={label} amount={amount} tone={tone && c[tone]}>
      <Day of={date} size={12.5} tone={c.muted} />
      {requested ? (
        <Text bold size={14} align="center">{`المطلوب: عهدة جديدة بمبلغ ${written(requested)}`}</Text>
      ) : null}
    </BalanceCard>
  )
}

/**
 * A statement that carries no `returned` counts as having given nothing back.
 */
function MoneyIn({ statement: { batches, received, returned = 0 } }: StatementProps) {
  const decimals = useSetting('decimals')
  const money = (amount: MoneyAmount) => formatMoney(amount, decimals)
  // `received` is shown as the statement holds it and is not added up from the rows above it. The
  // batches are keyed by their number, so a number must not occur twice in one statement. The row
  // for money given back needs an amount above zero.
  return (
    <Sheet title="العهدة">
      {batches.map(({ number, date, amount }) => (
        <StatementRow
          key={number}
          label={`عهدة رقم ${number} · ${formatDayShort(date)}`}
          value={money(amount)}
          divided
        />
      ))}
      <StatementRow label="استُلم من العهدة" value={money(received)} tone="in" total divided />
      {returned > 0 && <StatementRow label="أُعيد إلى العميل" value={money(returned)} divided />}
    </Sheet>
  )
}

function Foot({ statement }: StatementProps) {
  const { note } = statement
  // An empty note renders no Text, so it takes up no gap in the column; the links stand in either
  // case.
  return (
    <View style={styles.foot}>
      {note ? <Text size={14}>{note}</Text> : null}
      <StatementLinks statement={statement} />
    </View>
  )
}

const styles = StyleSheet.create({
  head: { gap: 14, paddingHorizontal: 16, paddingBottom: 14 },
  foot: { gap: 10, paddingHorizontal: 16, paddingTop: 14 },
})
