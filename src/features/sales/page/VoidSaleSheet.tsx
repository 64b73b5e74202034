/** Says what voiding a sale will do, asks why, and does it. */
import { StyleSheet, View } from 'react-native'

import type { RecordId } from '@/core/records/record'
import { customerLabel, type InvoiceRecord } from '@/core/sales/invoice'
import { Condition } from '@/features/sales/returns/Condition'
import { DiscountQuestion } from '@/features/sales/returns/DiscountQuestion'
import { withoutShelfNote } from '@/features/sales/returns/withoutShelfNote'
import { useApproval } from '@/features/till/approval/useApproval'
import { CashDrawerField } from '@/features/till/shift/CashDrawerField'
import { useRecord } from '@/store/state/snapshot'
import { useMoneyText } from '@/store/views/moneyText'
import { Button } from '@/ui/controls/Button'
import { Field } from '@/ui/forms/Field'
import { Input } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { ExpenseSheet, sheetStyles } from '@/ui/sheets/ExpenseSheet'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { HandedBack } from './HandedBack'
import { MadeOrNot } from './MadeOrNot'
import { useVoidForm } from './useVoidForm'

type VoidSaleSheetProps = {
  visible: boolean
  saleId: RecordId
  onClose: () => void
  /**
   * Receives the id of the return that the void wrote, not that of the sale.
   */
  onDone: (returnId: RecordId) => void
}

/**
 * Used when the sale carries an orderId, in place of FOR_GOODS. SALE_STAYS follows either text.
 */
const FOR_AN_ORDER = 'يُلغى الطلب في المطبخ، ويُردّ ما دُفع بنفس الطريقة التي دُفع بها.'
const FOR_GOODS =
  'ترجع كل أصناف الفاتورة، ويُردّ ما دُفع فيها بنفس الطريقة التي دُفع بها، وما بقي منها دينًا يُخصم من حساب الزبون.'
const SALE_STAYS = 'الفاتورة تبقى في السجل، ويُكتب راجع باسمها فيه السبب.'

/**
 * Puts the explanation in the sheet's description and the questions in its body. The form gets
 * only the id and the callbacks, and looks up the sale for itself.
 */
export function VoidSaleSheet({ visible, saleId, onClose, onDone }: VoidSaleSheetProps) {
  // May find no record. The sheet then omits the line that names the sale and falls back to the
  // wording for goods, since a missing orderId counts as no order.
  const sale = useRecord('invoices', saleId)
  const isOrder = Boolean(sale?.orderId)
  return (
    <ExpenseSheet
      visible={visible}
      title="إلغاء البيع"
      description={
        <>
          {sale && <SaleMeant sale={sale} />}
          <Muted>{`${isOrder ? FOR_AN_ORDER : FOR_GOODS} ${SALE_STAYS}`}</Muted>
        </>
      }
      onClose={onClose}
    >
      <VoidForm saleId={saleId} onClose={onClose} onDone={onDone} />
    </ExpenseSheet>
  )
}

/** A slip of the finger in the list is seen here, before another customer's sale is void. */
function SaleMeant({ sale }: { sale: InvoiceRecord }) {
  const money = useMoneyText()
  return (
    <Text bold>
      <Num bold>{sale.number}</Num>
      {` · ${customerLabel(sale)} · ${money(sale.total)}`}
    </Text>
  )
}

/**
 * Lays out what useVoidForm holds. Made goods and shelf goods each bring their own question, shown
 * only if the void takes back goods of that kind. When both appear, the label of the second
 * changes to speak of the remaining items.
 */
function VoidForm({ saleId, onClose, onDone }: Omit<VoidSaleSheetProps, 'visible'>) {
  const approval = useApproval()
  // Joins the two hooks: confirm awaits approval.ask, while approval.sheet is rendered at the end
  // of this form.
  const form = useVoidForm(saleId, { askManager: approval.ask, onDone })
  // Needed for the note under the shelf question, which is worked out only while restock is on and
  // the sale is found.
  const sale = useRecord('invoices', saleId)
  // Keep confirm wrapped in arrow functions. Its parameter is an approval, so a press event passed
  // straight in would count as one and the manager would not be asked. The button for going on
  // without approval uses that path deliberately with { offline: true }, and appears only when the
  // failure has mayGoOn. The keyboard's done key is not disabled along with the red button; it
  // relies on confirm checking canConfirm for itself.
  return (
    <>
      {form.takesBack('made') && <MadeOrNot value={form.made} onChange={form.setMade} />}
      {form.takesBack('shelf') && (
        <Field
          label={form.takesBack('made') ? 'بقية الأصناف' : 'الأصناف'}
          hint={sale && form.restock && withoutShelfNote(sale)}
        >
          <Condition isSound={form.restock} onPress={() => form.setRestock(!form.restock)} />
        </Field>
      )}
      <Field label="سبب الإلغاء">
        <Input
          value={form.reason}
          onChangeText={form.typeReason}
          maxLength={200}
          placeholder="مثلًا: الزبون غيّر رأيه، أو صنف غلط"
          returnKeyType="done"
          onSubmitEditing={() => form.confirm()}
        />
      </Field>
      <DiscountQuestion amount={form.discount} answer={form.discountAnswer} onAnswer={form.answerDiscount} />
      <HandedBack refunds={form.refunds} />
      <CashDrawerField drawer={form.drawer} />
      <RefusalNote text={form.failure?.text} />
      {form.failure?.mayGoOn && (
        <Button variant="secondary" onPress={() => form.confirm({ offline: true })}>
          تابع بلا موافقة
        </Button>
      )}
      <View style={sheetStyles.buttons}>
        <Button variant="secondary" disabled={form.isBusy} onPress={onClose} style={styles.half}>
          تراجع
        </Button>
        <Button
          variant="danger"
          busy={form.isBusy}
          disabled={!form.canConfirm}
          onPress={() => form.confirm()}
          style={styles.half}
        >
          ألغِ البيع
        </Button>
      </View>
      {approval.sheet}
    </>
  )
}

const styles = StyleSheet.create({ half: { flex: 1 } })
