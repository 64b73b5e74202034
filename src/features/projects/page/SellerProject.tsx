/** A project of a business that sells: a sub-account of one customer. */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'

import { balanceReading } from '@/core/money/balanceReadings'
import { paymentMethodLabel } from '@/core/money/paymentMethods'
import { type Project, projectStatus, projectStatusLabel } from '@/core/projects/project'
import { type ProjectSales, projectSales } from '@/core/projects/projectSales'
import { counted, formatCount, NOUNS } from '@/core/values/counted'
import { formatDayShort } from '@/core/values/days'
import { formatMoney } from '@/core/values/money'
import { roundHalfUp } from '@/core/values/numbers'
import { useCapabilities } from '@/store/team/capabilities'
import { useSetting, useWords } from '@/store/views/settings'
import { viewHook } from '@/store/views/view'
import { ShareBar } from '@/ui/charts/ShareBar'
import { Chip } from '@/ui/controls/Chip'
import { Card } from '@/ui/page/Card'
import { LoadingCard } from '@/ui/page/LoadingCard'
import { Panel } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Stat } from '@/ui/panels/Stat'
import { Amount } from '@/ui/text/Amount'
import { FittedMoney } from '@/ui/text/FittedMoney'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/**
 * Caps the rows that a panel draws, while its count still gives the full length: 14 products sold
 * show 10 rows under a count of 14.
 */
const MOST_ROWS = 10

/**
 * Keyed by what projectStatus returns; as const keeps the tones as literals, so that Chip can
 * check them.
 */
const TONES = { active: 'accent', paused: 'warn', done: 'paid' } as const

/**
 * Gives undefined until the invoices, payments and expenses are there, since figures reckoned
 * without one of them would be wrong for a moment. The entries and stock moves are not waited for
 * and go in as they are.
 */
const useProjectSales = viewHook((books, projectId: string) => {
  const { invoices, payments, entries, expenses, stockMoves } = books
  if (!invoices || !payments || !expenses) return undefined
  return projectSales(projectId, { invoices, payments, entries, expenses, stockMoves })
})

/**
 * Reckons the sales once and hands the same result to the sections below, so that the balance, the
 * tiles and the panels agree with one another. Until the view has its rows, one loading card
 * stands in for the whole page.
 */
export function SellerProject({ project }: { project: Project }) {
  // Hides the expenses panel here; Tiles asks for the same capability again to hide the profit and
  // what was spent.
  const { seeCost } = useCapabilities()
  const sales = useProjectSales(project.id)
  if (!sales) return <LoadingCard />
  // Trimmed first, so that notes of nothing but spaces draw no card.
  const notes = project.notes?.trim()
  return (
    <>
      <Standing project={project} sales={sales} />
      <Tiles {...sales} />
      <Sold {...sales} />
      <Payments {...sales} />
      {seeCost && <Expenses {...sales} />}
      {notes ? (
        <Card style={styles.card}>
          <Text bold>ملاحظات</Text>
          <Text size={14}>{notes}</Text>
        </Card>
      ) : null}
    </>
  )
}

/**
 * Tells who owes whom by the sign of the balance. Invoiced 100 with 60 collected leaves 40 on the
 * project, in the debt tone; with 120 collected the balance is −20, which is a credit of the
 * customer.
 */
function Standing({ project, sales }: { project: Project; sales: ProjectSales }) {
  const { c } = useTheme()
  const { projectThe, customer } = useWords()
  const status = projectStatus(project)
  // collectedShare is a fraction of one: 0.625 fills the bar that far and is written as 63
  // percent, since 62.5 rounds up. Both are drawn only when something was invoiced.
  const { invoiced, collected, collectedShare, lastSaleOn } = sales
  const balance = invoiced - collected
  const { amount, settled } = balanceReading(balance)
  const opened = `فُتح ${formatDayShort(project.openedAt)}`
  // Has no wording for a balance of zero, which would fall to the credit side. That is why settled
  // is tested before the caption is shown.
  const caption = balance > 0 ? `متبقٍ على ${projectThe}` : `رصيد لصالح ال${customer}`
  return (
    <Card style={styles.card}>
      <View style={styles.line}>
        <Chip tone={TONES[status]}>{projectStatusLabel(status)}</Chip>
        <Muted size={12.5}>
          {lastSaleOn ? `${opened} · آخر فاتورة ${formatDayShort(lastSaleOn)}` : opened}
        </Muted>
      </View>
      <Muted>{settled ? `${projectThe} مسدَّد` : caption}</Muted>
      {settled ? (
        <Text bold size={18} tone={c.paid}>
          لا شيء متبقٍ
        </Text>
      ) : (
        <FittedMoney value={amount} size={28} tone={balance > 0 ? c.debt : c.paid} />
      )}
      {invoiced > 0 && (
        <>
          <View style={styles.line}>
            <ShareBar share={collectedShare} colour={c.paid} />
          </View>
          <Muted size={12}>{`حُصّل ${roundHalfUp(collectedShare * 100)}٪ مما فوتر`}</Muted>
        </>
      )}
    </Card>
  )
}

/**
 * A loss is told by its label and tone, so the amount is written without its sign: a profit of −5
 * reads as a loss of 5. The hint under the profit names the expenses only when there are some, and
 * the tile for them follows the same test.
 */
function Tiles({ documents, invoiced, collected, payments, profit, spent, expenses }: ProjectSales) {
  const { c } = useTheme()
  const { seeCost } = useCapabilities()
  const decimals = useSetting('decimals')
  const money = (amount: number) => formatMoney(amount, decimals)
  return (
    <View style={styles.tiles}>
      <Stat label="فوترت" value={money(invoiced)} hint={counted(documents.length, NOUNS.document)} />
      <Stat
        label="حُصّل"
        value={money(collected)}
        hint={payments.length > 0 ? counted(payments.length, NOUNS.payment) : 'لا دفعات بعد'}
      />
      {seeCost && (
        <Stat
          label={profit < 0 ? 'خسارة' : 'الربح'}
          value={money(Math.abs(profit))}
          tone={profit < 0 ? c.debt : c.paid}
          hint={spent === 0 ? 'بعد تكلفة البضاعة' : `بعد تكلفة البضاعة ومصروفات ${money(spent)}`}
        />
      )}
      {seeCost && spent !== 0 && (
        <Stat
          label="صُرف عليه"
          value={money(spent)}
          tone={c.warn}
          hint={counted(expenses.length, NOUNS.expense)}
        />
      )}
    </View>
  )
}

/**
 * A line sold without a product has no page to open, so it gets no onPress, and it is keyed by its
 * name. The prefix keeps such a key apart from a product's id.
 */
function Sold({ sold }: ProjectSales) {
  const { projectFor } = useWords()
  if (sold.length === 0) return null
  return (
    <Panel title={`ما بِيع ${projectFor}`} icon="box" count={sold.length}>
      {sold.slice(0, MOST_ROWS).map(({ productId, name, qty, total }) => (
        <PanelRow
          key={productId ?? `name:${name}`}
          title={name}
          subtitle={`الكمية ${formatCount(qty)}`}
          trailing={<Amount value={total} />}
          onPress={
            productId
              ? () => router.push({ pathname: '/product/[id]', params: { id: productId } })
              : undefined
          }
        />
      ))}
    </Panel>
  )
}

/**
 * Lists the payments, then one closing row for moved, which is what bridges them to the collected
 * figure. Payments of 75 with 15 moved out come to 60. A negative moved works the other way:
 * payments of 40 with −10 come to 50, the 10 having been settled from credit.
 */
function Payments({ payments, moved }: ProjectSales) {
  const { c } = useTheme()
  const methods = useSetting('paymentMethods')
  // Both are tested because a project can be settled from credit without a single payment, and the
  // row for moved must still show then.
  if (payments.length === 0 && moved === 0) return null
  // The count is of payments alone; the closing row for moved is not one of them.
  return (
    <Panel title="الدفعات" icon="hand-money" tone="paid" count={payments.length}>
      {payments.slice(0, MOST_ROWS).map(({ payment, document, amount }) => {
        // A negative amount is money given back. The subtitle and the tone say so, and the figure
        // itself is shown without its sign.
        const isRefund = amount < 0
        return (
          <PanelRow
            key={payment.id}
            title={paymentMethodLabel(payment, methods)}
            subtitle={`${formatDayShort(payment.date)} · عن ${isRefund ? 'راجع' : 'فاتورة'} #${document.number}`}
            trailing={<Amount value={Math.abs(amount)} tone={isRefund ? c.warn : c.paid} />}
            onPress={() => router.push({ pathname: '/invoice/[id]', params: { id: document.id } })}
          />
        )
      })}
      {moved !== 0 && (
        <PanelRow
          title={moved > 0 ? 'خرج من هذه الدفعات' : 'سُدّد من رصيده'}
          subtitle={moved > 0 ? 'دُفعت به فواتير أخرى أو رُدّ نقدًا' : 'من بضاعة أرجعها أو فاتورة نقص سعرها'}
          trailing={<Amount value={Math.abs(moved)} tone={moved > 0 ? c.warn : c.paid} />}
        />
      )}
    </Panel>
  )
}

/**
 * Falls back to a general title when the note is missing or blank. The || matters here: a note of
 * spaces trims to an empty text, which ?? would let through as a row without a title.
 */
function Expenses({ expenses }: ProjectSales) {
  if (expenses.length === 0) return null
  return (
    <Panel title="مصروفات عليه" icon="wallet-money" tone="warn" count={expenses.length}>
      {expenses.slice(0, MOST_ROWS).map(({ id, note, date, amount }) => (
        <PanelRow
          key={id}
          title={note?.trim() || 'مصروف'}
          subtitle={formatDayShort(date)}
          trailing={<Amount value={amount} />}
        />
      ))}
    </Panel>
  )
}

const styles = StyleSheet.create({
  card: { gap: 8 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
})
