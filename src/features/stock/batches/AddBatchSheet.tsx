/*
 * Records a batch for stock that has no expiry day yet. The sheet is the frame and `BatchForm`
 * inside it holds the fields, proposes the whole undated quantity and saves. The quantity is kept
 * as typed text and parsed on each render, and the button waits for both a day and a quantity
 * above 0. The sheet closes only after the batch is stored; a failure is shown above the button
 * instead.
 */
import { saveBatch } from '@/books/stock/batches'
import { inPacks } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import type { IsoDay } from '@/core/values/days'
import { parseQty } from '@/core/values/typedNumbers'
import type { Quantity } from '@/core/values/units'
import { Button } from '@/ui/controls/Button'
import { Field } from '@/ui/forms/Field'
import { NumericInput } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { DayField } from '@/ui/pickers/DayField'
import { ExpenseSheet } from '@/ui/sheets/ExpenseSheet'

type AddBatchSheetProps = {
  visible: boolean
  onClose: () => void
  product: Product
  /** What no batch accounts for yet. */
  loose: Quantity
}

/** Gives an expiry day to goods that are on the shelf already. Their stock stays as it is. */
export function AddBatchSheet({ visible, ...form }: AddBatchSheetProps) {
  return (
    <ExpenseSheet
      visible={visible}
      onClose={form.onClose}
      title="تاريخ انتهاء لكمية موجودة"
      description="لبضاعة على الرف دخلت قبل تسجيل تواريخ الانتهاء. لا تتغيّر الكمية في المخزون. البضاعة الجديدة يُكتب تاريخها في فاتورة الشراء."
    >
      <BatchForm {...form} />
    </ExpenseSheet>
  )
}

/**
 * No day is proposed: `expiresAt` stays undefined until one is picked, and goes back to that when
 * it is cleared.
 */
type BatchFields = { readonly expiresAt: IsoDay | undefined; readonly qty: string }

function BatchForm({ product, loose, onClose }: Omit<AddBatchSheetProps, 'visible'>) {
  // With 8 pieces undated the field opens with "8"; with none it opens blank. The key holds the
  // product's id, so what was typed for one product is not offered for another.
  const { fields, type, id } = useTypedFields<BatchFields>(
    () => ({ expiresAt: undefined, qty: loose > 0 ? String(loose) : '' }),
    `expiry day ${product.id}`,
  )
  const { isBusy, error, submit } = useSubmit()
  const { expiresAt, qty } = fields
  const opening = parseQty(qty)

  const save = () =>
    submit(async () => {
      // The `id` comes with the fields and not from the press, so pressing twice names the same
      // batch and does not make a second one.
      await saveBatch({ id, productId: product.id, expiresAt, opening })
      onClose()
    })

  return (
    <>
      <DayField
        future
        label="تاريخ الانتهاء"
        placeholder="اختر التاريخ"
        value={expiresAt}
        onChange={(day) => type({ expiresAt: day })}
        onClear={() => type({ expiresAt: undefined })}
      />
      <Field
        label={`الكمية الموجودة (${product.unit || 'حبة'})`}
        hint={`بدون تاريخ انتهاء الآن: ${inPacks(loose, product)}`}
      >
        <NumericInput placeholder="0" value={qty} onChangeText={(text) => type({ qty: text })} />
      </Field>
      <RefusalNote text={error} />
      <Button busy={isBusy} disabled={!expiresAt || opening <= 0} onPress={save}>
        احفظ
      </Button>
    </>
  )
}
