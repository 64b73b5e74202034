import { BILL_KIND_OPTIONS, BILL_KIND_QUESTION } from '@/core/parties/billKind'
import { isoDay } from '@/core/values/days'
import { TypedGoodsFields } from '@/features/catalogue/TypedGoodsFields'
import { AmountFields } from '@/features/parties/AmountFields'
import { Field } from '@/ui/forms/Field'
import { Input } from '@/ui/forms/Input'
import { OptionRows } from '@/ui/forms/OptionRows'
import { Group } from '@/ui/settings/Group'
import { Toggle } from '@/ui/settings/rows'
import { FormSheet } from '@/ui/sheets/FormSheet'
import type { SupplierLedger } from './SupplierPage'
import { useSupplierBill } from './useSupplierBill'

const OPTIONS = BILL_KIND_OPTIONS.map(({ detail, ...option }) => ({ ...option, hint: detail }))

const GOODS = BILL_KIND_OPTIONS[0]

/** A bill of his that lists no goods: an amount that the business owes him from now on. */
export function BillSheet({ ledger, onClose }: { ledger: SupplierLedger; onClose: () => void }) {
  const form = useSupplierBill(ledger, onClose)
  return (
    <FormSheet
      title={`فاتورة من ${ledger.supplier.name}`}
      action="حفظ الفاتورة"
      saving={form}
      incomplete={!form.isReady}
      isTyped={form.isTyped}
      onSave={form.save}
      onClose={onClose}
    >
      <AmountFields label="قيمة الفاتورة" hint="يُضاف إلى ما عليك له." amount={form.money} mayBeForeign />
      {form.isKindAsked ? (
        <Field label={BILL_KIND_QUESTION}>
          <OptionRows options={OPTIONS} value={form.kind} onChange={form.setKind} />
        </Field>
      ) : (
        <Group>
          <Toggle
            label={GOODS.label}
            hint={GOODS.detail}
            value={form.kind === 'goods'}
            onChange={(isGoods) => form.setKind(isGoods ? 'goods' : 'expense')}
          />
        </Group>
      )}
      {form.kind === 'goods' && (
        <TypedGoodsFields
          purchase={{ id: form.id, date: isoDay(), amount: form.money.amount }}
          chosen={form.goodsIds}
          onChange={form.setGoods}
        />
      )}
      <Field label="ملاحظة" hint="اختيارية">
        <Input placeholder="رقم فاتورته، أو ما تشمله" value={form.note} onChangeText={form.setNote} />
      </Field>
    </FormSheet>
  )
}
