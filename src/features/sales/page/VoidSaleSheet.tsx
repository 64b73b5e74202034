/** Says what voiding a sale will do, asks why, and does it. */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { RecordId } from '@/core/records/record'
import { useApproval } from '@/features/till/approval/useApproval'
import { CashDrawerField } from '@/features/till/shift/CashDrawerField'
import { useRecord } from '@/store/state/snapshot'
import { Button } from '@/ui/controls/Button'
import { Field } from '@/ui/forms/Field'
import { Input } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { ExpenseSheet, sheetStyles } from '@/ui/sheets/ExpenseSheet'
import { MadeOrNot } from './MadeOrNot'
import { useVoidForm } from './useVoidForm'

type VoidSaleSheetProps = {
  visible: boolean
  saleId: RecordId
  onClose: () => void
  onDone: (returnId: RecordId) => void
}

const FOR_AN_ORDER = 'يُلغى الطلب في المطبخ، ويُردّ ما دُفع بنفس الطريقة التي دُفع بها.'
const FOR_GOODS =
  'ترجع كل أصناف الفاتورة إلى المخزون، ويُردّ ما دُفع فيها بنفس الطريقة التي دُفع بها، وما بقي منها دينًا يُخصم من حساب الزبون.'
const SALE_STAYS = 'الفاتورة تبقى في السجل، ويُكتب راجع باسمها فيه السبب.'

export function VoidSaleSheet({ visible, saleId, onClose, onDone }: VoidSaleSheetProps) {
  const isOrder = Boolean(useRecord('invoices', saleId)?.orderId)
  const [isBusy, setBusy] = useState(false)
  const close = () => {
    if (!isBusy) onClose()
  }
  return (
    <ExpenseSheet
      visible={visible}
      title="إلغاء البيع"
      description={`${isOrder ? FOR_AN_ORDER : FOR_GOODS} ${SALE_STAYS}`}
      onClose={close}
    >
      <VoidForm isOrder={isOrder} saleId={saleId} onBusy={setBusy} onClose={close} onDone={onDone} />
    </ExpenseSheet>
  )
}

type VoidFormProps = Omit<VoidSaleSheetProps, 'visible'> & {
  isOrder: boolean
  onBusy: (isBusy: boolean) => void
}

function VoidForm({ isOrder, saleId, onBusy, onClose, onDone }: VoidFormProps) {
  const approval = useApproval()
  const form = useVoidForm(saleId, { askManager: approval.ask, onBusy, onDone })
  return (
    <>
      {isOrder && <MadeOrNot value={form.made} onChange={form.setMade} />}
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
