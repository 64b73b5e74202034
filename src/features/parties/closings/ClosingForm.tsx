/*
 * Lets the user choose which open documents go into a final invoice, shows what they come to and
 * issues it. The draft is held by the caller and arrives as a prop; ticking a document calls its
 * `toggle`, which changes the set of those left out and with it the reckoning. The list is
 * memoized and the part below it reads the draft through a context, so typing a note redraws that
 * part but not the documents. Issuing, its busy state and its error also belong to the draft.
 */
import { createContext, memo, use, useMemo, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

import { accountBeyond, paidLabel, settledLabel } from '@/core/parties/closing'
import type { Reckoning } from '@/core/parties/reckoning'
import type { RecordId } from '@/core/records/record'
import type { DerivedInvoice } from '@/core/sales/paymentState'
import { counted, NOUNS } from '@/core/values/counted'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { AccountPaymentSheet } from '@/features/parties/AccountPaymentSheet'
import { useCapabilities } from '@/store/team/capabilities'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { TickBox } from '@/ui/controls/TickBox'
import { Field } from '@/ui/forms/Field'
import { Input } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { Card } from '@/ui/page/Card'
import { Sum } from '@/ui/panels/figures'
import { PanelList } from '@/ui/panels/PanelList'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { ClosingLine } from './ClosingLine'
import { documentRow } from './closingRows'
import type { ClosingAccount, useClosingDraft } from './useClosingDraft'

type Draft = ReturnType<typeof useClosingDraft>

/**
 * Stands outside the component to stay the same function whenever the list is built anew.
 */
const totalOf = ({ total }: DerivedInvoice) => total

/** What stands below the documents reads it here, so that a keystroke there does not draw them all again. */
const DraftContext = createContext<Draft | undefined>(undefined)

export function ClosingForm({ account, draft }: { account: ClosingAccount; draft: Draft }) {
  const { open, project, customer } = account
  const { leftOut, toggle } = draft
  // React skips an element that is the very same object as before, so the list is redrawn only
  // when one of the dependencies changes. Nothing in here may read other fields of the draft, such
  // as the notes: they would go stale, or as dependencies undo the saving. `toggle` must keep its
  // identity between renders for the same reason.
  const documents = useMemo(
    () => (
      <PanelList
        hasFields
        rows={open}
        keyOf={({ id }) => id}
        amountOf={totalOf}
        head={<Muted style={styles.intro}>{introOf(project)}</Muted>}
        foot={<Outcome customerId={customer.id} />}
        empty={null}
      >
        {(document, place) => (
          <DocumentTick
            document={document}
            isFirst={place === 0}
            isChosen={!leftOut.has(document.id)}
            onToggle={toggle}
          />
        )}
      </PanelList>
    ),
    [open, project, customer.id, leftOut, toggle],
  )
  // A new draft reaches the consumer inside the memoized list even though the list itself is
  // skipped, because context passes by memoized elements.
  return <DraftContext value={draft}>{documents}</DraftContext>
}

function introOf(project: ClosingAccount['project']): string {
  return project
    ? `مستندات «${project.name}» التي لم تشملها فاتورة نهائية سابقة. أزل علامة أي مستند تريد تركه خارجها.`
    : 'كل مستند لم تشمله فاتورة نهائية سابقة. أزل علامة أي مستند تريد تركه خارج هذه الفاتورة.'
}

type DocumentTickProps = {
  document: DerivedInvoice
  isFirst: boolean
  /**
   * The draft stores what is left out, not what is chosen, so a document that turns up later is
   * chosen from the start.
   */
  isChosen: boolean
  onToggle: (id: RecordId) => void
}

/**
 * A tick changes `leftOut` and has the list drawn again, but `memo` lets rows with unchanged props
 * be skipped. That is why `onToggle` takes the id: a closure made for each row would be a new prop
 * every time.
 */
const DocumentTick = memo(({ document, isFirst, isChosen, onToggle }: DocumentTickProps) => {
  const { c } = useTheme()
  return (
    <Pressable
      role="checkbox"
      aria-checked={isChosen}
      onPress={() => onToggle(document.id)}
      style={[
        styles.document,
        !isFirst && [styles.ruled, { borderColor: c.ruleSoft }],
        !isChosen && styles.leftOut,
      ]}
    >
      <TickBox on={isChosen} />
      <ClosingLine row={documentRow(document)} />
    </Pressable>
  )
})

/** What the chosen documents come to, and what can be done with them. */
function Outcome({ customerId }: { customerId: RecordId }) {
  const draft = use(DraftContext)
  // The context starts out undefined, so this guard is needed for the type and draws nothing
  // outside a provider.
  if (!draft) return null
  return (
    <View style={styles.outcome}>
      {draft.lineCount > 0 && (
        <Muted>{`ستُطبع فاتورة نهائية بـ${counted(draft.lineCount, NOUNS.product)}، بعد خصم الرواجع من كمياتها.`}</Muted>
      )}
      <Totals {...draft.reckoning} account={draft.owed} />
      <Card>
        <Field label="ملاحظة" hint="اختياري، تُطبع على المستند.">
          <Input value={draft.notes} onChangeText={draft.setNotes} />
        </Field>
      </Card>
      <RefusalNote text={draft.error} />
      <Actions customerId={customerId} draft={draft} />
    </View>
  )
}

/**
 * Adds up the chosen documents: purchases, less returns, less what was paid, down to the balance.
 * Purchases of 2,000 with nothing returned or paid leave 2,000; if the whole account is at 6,800,
 * a second sum adds the 4,800 that lies outside the chosen documents.
 */
function Totals({
  totalSales,
  totalReturns,
  totalPaid,
  balance,
  account,
}: Reckoning & { account: MoneyAmount }) {
  const { c } = useTheme()
  // Has the shape of a stored closing as far as the helpers need it, with the balance in the place
  // of what is carried. The form and the issued document thus get their wording from the same
  // functions.
  const closing = { carried: balance, account }
  const beyond = accountBeyond(closing)
  // Zero takes the label of a settled closing and the paid tone. Another balance is shown as what
  // remains, in the tone of debt.
  const reading =
    balance === 0 ? { label: settledLabel(closing), tone: c.paid } : { label: 'المتبقي عليه', tone: c.debt }
  return (
    <Card style={styles.totals}>
      <Sum
        lines={[
          { label: 'إجمالي المشتريات', amount: totalSales },
          ...(totalReturns > 0 ? [{ label: 'الرواجع', amount: -totalReturns }] : []),
          { label: paidLabel({ totalPaid }), amount: totalPaid === 0 ? 0 : -totalPaid },
        ]}
        result={{ ...reading, amount: balance }}
      />
      {beyond && <Sum lines={[beyond.rest]} result={beyond.whole} />}
    </Card>
  )
}

function Actions({ customerId, draft }: { customerId: RecordId; draft: Draft }) {
  const { c } = useTheme()
  const { managePayments } = useCapabilities()
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  // The sheet is mounted only while this is true, so each opening starts with an empty one.
  const [isPaying, setPaying] = useState(false)
  // An open balance does not hold back the issuing. It only offers a payment first, to those who
  // may manage payments, and changes the main button's label to say that the rest is carried over.
  const isOpen = draft.reckoning.balance !== 0
  return (
    <>
      {isOpen && managePayments && (
        <Button
          variant="secondary"
          icon={<FlatIcon name="hand-money" size={18} color={c.ink} />}
          onPress={() => setPaying(true)}
        >
          سجّل دفعة أولًا
        </Button>
      )}
      <Button busy={draft.isBusy} disabled={draft.isEmpty} onPress={draft.issue}>
        {isOpen ? 'أصدر ورحّل المتبقي' : 'أصدر الفاتورة النهائية'}
      </Button>
      {isOpen && (
        <Muted size={12} align="center">
          تُجمَع المستندات أعلاه في فاتورة واحدة،
          {draft.owed > 0 && (
            <>
              {' ويبقى عليه '}
              <Num size={12} tone={c.muted}>
                {formatMoney(draft.owed, decimals)}
              </Num>
              {` ${symbol} كما هو،`}
            </>
          )}
          {' الفاتورة النهائية لا تحرّك مالًا.'}
        </Muted>
      )}
      {isPaying && <AccountPaymentSheet customerId={customerId} onClose={() => setPaying(false)} />}
    </>
  )
}

const styles = StyleSheet.create({
  intro: { paddingHorizontal: 16, paddingBottom: 12 },
  outcome: { gap: 12, paddingHorizontal: 16, paddingTop: 12 },
  document: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingHorizontal: 16 },
  ruled: { borderTopWidth: StyleSheet.hairlineWidth },
  leftOut: { opacity: 0.5 },
  totals: { gap: 10 },
})
