/** The page of one final invoice: what it came to on its day, and what it gathers. */
import { router } from 'expo-router'
import { type ReactElement, useEffect } from 'react'
import { StyleSheet, View } from 'react-native'

import { deleteClosing, issueClosingNumber } from '@/books/parties/closings'
import {
  type AccountClosing,
  accountBeyond,
  closingTitle,
  isSettled,
  paidLabel,
  settledLabel,
} from '@/core/parties/closing'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { numberInSeries } from '@/core/sales/documentNumbers'
import { NOUNS } from '@/core/values/counted'
import { useRecord } from '@/store/state/snapshot'
import { useCapabilities } from '@/store/team/capabilities'
import { useCustomerLedger, useSupplierLedger } from '@/store/views/parties'
import { useViewAs } from '@/store/writes/viewAs'
import { AskedDeletion } from '@/ui/notices/AskedDeletion'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { SectionTitle } from '@/ui/page/SectionTitle'
import { StatePage } from '@/ui/page/StatePage'
import { useUntilLeft } from '@/ui/page/useUntilLeft'
import { BalanceCard, LabelledAmount } from '@/ui/panels/figures'
import { PanelList } from '@/ui/panels/PanelList'
import { Count } from '@/ui/text/Count'
import { Day } from '@/ui/text/Day'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { ClosingLine } from './ClosingLine'
import { ClosingPaper } from './ClosingPaper'
import { type ClosingRow, closingRows } from './closingRows'

/**
 * Shown only once the record is known to be absent, not while it is still awaited.
 */
const NOT_FOUND = { icon: 'zoom', title: 'هذه الفاتورة غير موجودة', body: 'ربما حُذفت من جهاز آخر.' } as const

export function ClosingDocument({ id }: { id: RecordId }) {
  const closing = useUntilLeft(id, useRecord('closings', id))
  const { closeAccounts, deleteDocuments } = useCapabilities()
  // Null means that nobody else's view is being looked through. Both the numbering and the
  // deletion below depend on it.
  const mayWrite = useViewAs() === null

  // The page is mounted under the guard's refusal too, and must not spend a number there.
  const needsNumber = mayWrite && closeAccounts && Boolean(closing) && !closing?.serial
  // The dependency is the finished yes or no, not the closing itself, so other changes to the
  // record do not ask for a number again. Once a serial is stored, `needsNumber` turns false and
  // the effect has nothing left to do. A failure is only logged: the page stays usable without a
  // number, and the next try comes when the page is mounted anew or one of the dependencies
  // changes.
  useEffect(() => {
    if (needsNumber) issueClosingNumber(id).catch((error) => console.warn('closing', error))
  }, [id, needsNumber])

  // Undefined means not known yet and gives the bare page; null means there is no such closing and
  // gives the notice. This return has to stay below the hooks, which must run in the same order on
  // each render.
  if (!closing) return <StatePage title="فاتورة نهائية" empty={closing === null ? NOT_FOUND : undefined} />

  const { party, partyId, partyName, projectId: project, serial, series } = closing
  // `project` is added only where the closing has one, so the statement's route gets no empty
  // parameter for a closing over the whole account.
  const account = { id: partyId, party, ...(project && { project }) }
  // Goes back to the statement if it is already in the stack instead of laying a second one over
  // it. After a deletion the page of the deleted closing is thus not left behind.
  const showAccount = () => router.dismissTo({ pathname: '/statement/[id]', params: account })
  return (
    <Screen>
      <PageHeader
        title={closingTitle(closing)}
        subtitle={serial ? `${partyName} · #${numberInSeries(serial, series)}` : partyName}
        back
      />
      <Gathered
        closing={closing}
        foot={
          mayWrite && deleteDocuments ? (
            <View style={styles.foot}>
              <AskedDeletion
                label="حذف الفاتورة النهائية"
                question="حذف هذه الفاتورة النهائية؟"
                consequence="تعود الحركات كما كانت تمامًا، ولا يتغيّر رصيد الزبون بشيء، الفاتورة النهائية لا تحرّك مالًا، إنما تجمع ما جرى في ورقة واحدة."
                remove={() => deleteClosing(id)}
                onDeleted={showAccount}
              />
            </View>
          ) : null
        }
      />
    </Screen>
  )
}

/**
 * Draws the sums stored in the closing itself, never a sum over the rows below, which follow the
 * books as they are now. The two can therefore differ when a gathered document was changed later.
 * Returns appear only above zero, and an exchange difference only if it is neither absent nor
 * zero.
 */
function Outcome({ closing }: { closing: AccountClosing }) {
  const { c } = useTheme()
  // `totalPaid` and `fxDifference` may be negative, so their amounts are drawn without a sign.
  // What the sign says moves elsewhere: into the label for the paid sum, and into the colour for
  // the difference, where a positive one has the tone of debt.
  const { carried, date, totalSales, totalReturns, totalPaid, fxDifference } = closing
  const reading = isSettled(closing)
    ? { label: settledLabel(closing), tone: c.paid }
    : { label: 'المرحَّل', tone: c.debt }
  // Where there is something beyond the closing, a second line of figures sets the rest of the
  // account beside the whole of it.
  const beyond = accountBeyond(closing)
  const rule = <View style={[styles.rule, { backgroundColor: c.rule }]} />
  return (
    <BalanceCard {...reading} amount={carried}>
      <Day of={date} size={12.5} tone={c.muted} />
      <View style={[styles.figures, { borderColor: c.ruleSoft }]}>
        <LabelledAmount label="المشتريات" amount={totalSales} size={16} />
        {totalReturns > 0 && (
          <>
            {rule}
            <LabelledAmount label="الرواجع" amount={totalReturns} tone={c.warn} size={16} />
          </>
        )}
        {rule}
        <LabelledAmount label={paidLabel(closing)} amount={Math.abs(totalPaid)} tone={c.paid} size={16} />
        {fxDifference ? (
          <>
            {rule}
            <LabelledAmount
              label="فرق صرف"
              amount={Math.abs(fxDifference)}
              tone={fxDifference > 0 ? c.debt : c.paid}
              size={16}
            />
          </>
        ) : null}
      </View>
      {beyond && (
        <View style={[styles.figures, { borderColor: c.ruleSoft }]}>
          <LabelledAmount {...beyond.rest} size={16} />
          {rule}
          <LabelledAmount {...beyond.whole} size={16} />
        </View>
      )}
    </BalanceCard>
  )
}

/**
 * Kept outside the component so that the list gets the same function on each render.
 */
const totalOf = ({ total }: ClosingRow) => total

function Gathered({ closing, foot }: { closing: AccountClosing; foot: ReactElement | null }) {
  const { c } = useTheme()
  const { party, partyId } = closing
  // Both ledger hooks run on each render because hooks may not be called conditionally. The one
  // that does not fit the party gets undefined instead of an id, and its rows then fall back to an
  // empty list.
  const customer = useCustomerLedger(party === 'customer' ? partyId : undefined)
  const supplier = useSupplierLedger(party === 'supplier' ? partyId : undefined)
  // Until the ledger is there this is an empty list: the outcome card stands already, while the
  // section title waits for the first row. Ids that are no longer found in the books simply give
  // no row.
  const rows = closingRows(closing, customer?.rows, supplier?.ledger)
  return (
    <PanelList
      rows={rows}
      keyOf={({ id }) => id}
      amountOf={totalOf}
      head={
        <View style={styles.head}>
          <Outcome closing={closing} />
          <ClosingPaper closing={closing} rows={rows} documents={customer?.rows ?? NO_ROWS} />
          {rows.length > 0 && (
            <SectionTitle action={<Count n={rows.length} of={NOUNS.document} />}>ما تشمله</SectionTitle>
          )}
        </View>
      }
      foot={foot}
      empty={null}
    >
      {(row, place) => (
        <View style={[styles.row, place > 0 && [styles.ruled, { borderColor: c.ruleSoft }]]}>
          <ClosingLine row={row} />
        </View>
      )}
    </PanelList>
  )
}

const styles = StyleSheet.create({
  head: { gap: 16, paddingHorizontal: 16 },
  foot: { paddingHorizontal: 16, paddingTop: 16 },
  figures: {
    alignSelf: 'stretch',
    flexDirection: 'row',
    marginTop: 10,
    paddingTop: 12,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  rule: { width: StyleSheet.hairlineWidth },
  row: { paddingHorizontal: 16 },
  ruled: { borderTopWidth: StyleSheet.hairlineWidth },
})
