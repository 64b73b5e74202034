import { useState } from 'react'
import { Pressable, StyleSheet } from 'react-native'
import type { Reckoning } from '@/core/parties/reckoning'
import type { RecordId } from '@/core/records/record'
import { counted, NOUNS } from '@/core/values/counted'
import { formatMoney } from '@/core/values/money'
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
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { ClosingLine } from './ClosingLine'
import { documentRow } from './closingRows'
import type { ClosingAccount, useClosingDraft } from './useClosingDraft'

type Draft = ReturnType<typeof useClosingDraft>

export function ClosingForm({
  account: { customer, project, open },
  draft,
}: {
  account: ClosingAccount
  draft: Draft
}) {
  const { c } = useTheme()
  return (
    <>
      <Muted>
        {project
          ? `مستندات «${project.name}» التي لم تشملها فاتورة نهائية سابقة. أزل علامة أي مستند تريد تركه خارجها.`
          : 'كل مستند لم تشمله فاتورة نهائية سابقة. أزل علامة أي مستند تريد تركه خارج هذه الفاتورة.'}
      </Muted>
      <Card style={styles.documents}>
        {open.map((document, place) => {
          const isChosen = !draft.leftOut.has(document.id)
          return (
            <Pressable
              key={document.id}
              role="checkbox"
              aria-checked={isChosen}
              onPress={() => draft.toggle(document.id)}
              style={[
                styles.document,
                place > 0 && [styles.ruled, { borderColor: c.ruleSoft }],
                !isChosen && styles.leftOut,
              ]}
            >
              <TickBox on={isChosen} />
              <ClosingLine row={documentRow(document)} />
            </Pressable>
          )
        })}
      </Card>
      {draft.lineCount > 0 && (
        <Muted>{`ستُطبع فاتورة نهائية بـ${counted(draft.lineCount, NOUNS.product)}، بعد خصم الرواجع من كمياتها.`}</Muted>
      )}
      <Totals {...draft.reckoning} />
      <Card>
        <Field label="ملاحظة" hint="اختياري، تُطبع على المستند.">
          <Input value={draft.notes} onChangeText={draft.setNotes} />
        </Field>
      </Card>
      <RefusalNote text={draft.error} />
      <Actions customerId={customer.id} draft={draft} />
    </>
  )
}

function Totals({ totalSales, totalReturns, totalPaid, balance }: Reckoning) {
  const { c } = useTheme()
  const reading =
    balance === 0 ? { label: 'الحساب مسدَّد', tone: c.paid } : { label: 'المتبقي عليه', tone: c.debt }
  return (
    <Card style={styles.totals}>
      <Sum
        lines={[
          { label: 'إجمالي المشتريات', amount: totalSales },
          ...(totalReturns > 0 ? [{ label: 'الرواجع', amount: -totalReturns }] : []),
          { label: 'المدفوع', amount: totalPaid === 0 ? 0 : -totalPaid },
        ]}
        result={{ ...reading, amount: balance }}
      />
    </Card>
  )
}

function Actions({ customerId, draft }: { customerId: RecordId; draft: Draft }) {
  const { c } = useTheme()
  const { managePayments } = useCapabilities()
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  const [isPaying, setPaying] = useState(false)
  const { balance } = draft.reckoning
  const isOpen = balance !== 0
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
          {'تُجمَع المستندات أعلاه في فاتورة واحدة، ويبقى عليه '}
          <Num size={12} tone={c.muted}>
            {formatMoney(balance, decimals)}
          </Num>
          {` ${symbol} كما هو، الفاتورة النهائية لا تحرّك مالًا.`}
        </Muted>
      )}
      {isPaying && <AccountPaymentSheet customerId={customerId} onClose={() => setPaying(false)} />}
    </>
  )
}

const styles = StyleSheet.create({
  documents: { paddingVertical: 2 },
  document: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  ruled: { borderTopWidth: StyleSheet.hairlineWidth },
  leftOut: { opacity: 0.5 },
  totals: { gap: 10 },
})
