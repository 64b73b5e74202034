/*
 * Takes a supplier's bill as one amount, with a kind and a note, and saves it through the form of
 * useSupplierBill. While the amount and note are typed, it looks for purchases that may be the
 * same bill and shows one under the amount. A bill for goods also offers the fields for naming
 * those goods, and a way out to a full purchase with quantities. The note serves as the supplier's
 * reference in both the lookup and that purchase.
 */
import { router } from 'expo-router'
import { View } from 'react-native'

import { BILL_KIND_OPTIONS, BILL_KIND_QUESTION } from '@/core/parties/billKind'
import { isoDay } from '@/core/values/days'
import { TypedGoodsFields } from '@/features/catalogue/TypedGoodsFields'
import { AmountFields } from '@/features/parties/AmountFields'
import { EnteredBefore } from '@/features/purchases/EnteredBefore'
import { useCapabilities } from '@/store/team/capabilities'
import { usePurchaseDuplicates } from '@/store/views/duplicates'
import { Field } from '@/ui/forms/Field'
import { Input } from '@/ui/forms/Input'
import { OptionRows } from '@/ui/forms/OptionRows'
import { TextLink } from '@/ui/forms/TextLink'
import { Group } from '@/ui/settings/Group'
import { Toggle } from '@/ui/settings/rows'
import { FormSheet } from '@/ui/sheets/FormSheet'
import { Muted } from '@/ui/text/Muted'
import type { SupplierLedger } from './SupplierPage'
import { useSupplierBill } from './useSupplierBill'

/**
 * The option rows read their second line from hint, while the kinds keep it in detail, so the
 * field is renamed.
 */
const OPTIONS = BILL_KIND_OPTIONS.map(({ detail, ...option }) => ({ ...option, hint: detail }))

/**
 * Taken by its place in the list. The toggle below shows this label and sets the kind to goods, so
 * the goods must stay first among the options.
 */
const GOODS = BILL_KIND_OPTIONS[0]

/** A bill of his that lists no goods: an amount that the business owes him from now on. */
export function BillSheet({ ledger, onClose }: { ledger: SupplierLedger; onClose: () => void }) {
  const form = useSupplierBill(ledger, onClose)
  // What the two lookups for duplicates share: the supplier, the amount typed so far and today's
  // date.
  const billed = { supplierId: ledger.supplier.id, goods: form.money.amount, date: isoDay() }
  // This lookup also sends the note as a reference, and its match is preferred over the one below.
  // With 120 typed and "A-7" as the note, a purchase found with that reference is shown first; if
  // there is none, one found by supplier, amount and day is shown instead.
  const [ofNumber] = usePurchaseDuplicates({ ...billed, ref: form.note })
  // The note may say anything, so another text makes no other bill of it.
  const [alike] = usePurchaseDuplicates(billed)
  // The sheet closes before the purchase page opens, so it does not wait underneath. Nothing is
  // saved on this path: only the supplier and the note travel on, and the amount stays behind.
  const openItemised = () => {
    onClose()
    const params = { supplierId: ledger.supplier.id, supplierRef: form.note }
    router.push({ pathname: '/purchase', params })
  }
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
      <AmountFields label="قيمة الفاتورة" hint="يُضاف إلى ما عليك له." amount={form.money} mayBeForeign>
        <EnteredBefore bill={ofNumber ?? alike} typedRef={form.note} />
      </AmountFields>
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
      {form.kind === 'goods' && <ItemisedBill onOpen={openItemised} />}
      {form.kind === 'goods' && (
        <TypedGoodsFields
          purchase={{ id: form.id, date: isoDay(), amount: form.money.amount }}
          chosen={form.goodsIds}
          onChange={form.setGoods}
          allTheirs={form.allTheirs}
        />
      )}
      <Field label="ملاحظة" hint="اختيارية">
        <Input placeholder="رقم فاتورته، أو ما تشمله" value={form.note} onChangeText={form.setNote} />
      </Field>
    </FormSheet>
  )
}

/** An amount alone brings no quantity to the shelf. */
function ItemisedBill({ onOpen }: { onOpen: () => void }) {
  // Both capabilities are needed, because an itemised purchase changes quantities and shows costs.
  // Whoever lacks either one sees no hint and no link.
  const { manageCatalogue, seeCost } = useCapabilities()
  if (!manageCatalogue || !seeCost) return null
  return (
    <View>
      <Muted>
        إن لم تكتب كميات هذه البضاعة بعد، فاكتبها صنفًا صنفًا في فاتورة شراء بدل هذه، فتزيد الكميات وتُعرف
        التكلفة.
      </Muted>
      <TextLink label="فاتورة شراء جديدة" onPress={onOpen} />
    </View>
  )
}
