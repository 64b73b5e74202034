/*
 * Asks what is to be written off, how much and why, and takes it out of stock. The sheet is a
 * frame that may be open without a product; the form inside is mounted only when there is one, so
 * its hook can rely on it. `useWriteOff` holds the fields, decides which of them are asked and
 * saves. Its result goes through `finish` to the caller, and then the sheet closes.
 */
import { inPacks } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { useProduct } from '@/store/views/lists'
import { Button } from '@/ui/controls/Button'
import { Segmented } from '@/ui/controls/Segmented'
import { Field } from '@/ui/forms/Field'
import { Input, NumericInput } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { Picker } from '@/ui/pickers/Picker'
import { ExpenseSheet } from '@/ui/sheets/ExpenseSheet'
import { Muted } from '@/ui/text/Muted'
import { DevicesField } from './DevicesField'
import type { WrittenOff } from './expiry/WriteOffUndo'
import { useWriteOff, type WriteOffStart } from './useWriteOff'

type WriteOffSheetProps = WriteOffStart & {
  visible: boolean
  onClose: () => void
  /** Absent while the sheet has nothing to write off. */
  product: Product | undefined
  /** Called with what `WriteOffUndo` takes back, before the sheet closes itself. */
  onDone?: (writtenOff: WrittenOff) => void
}

/**
 * `as const` keeps the values as the literals 'expired' and 'damaged', so the chosen one fits the
 * form's `kind` without a cast.
 */
const KINDS = [
  { value: 'expired', label: 'منتهي الصلاحية' },
  { value: 'damaged', label: 'تالف' },
] as const

/** Takes goods of one product out of stock as a loss. */
export function WriteOffSheet({ visible, onClose, product, onDone, ...start }: WriteOffSheetProps) {
  const finish = (writtenOff: WrittenOff) => {
    // Comes before `onClose`, so the caller has what it needs to offer an undo by the time the
    // sheet goes.
    onDone?.(writtenOff)
    onClose()
  }
  return (
    <ExpenseSheet
      visible={visible}
      onClose={onClose}
      title="إتلاف"
      description={
        <>
          {product && <Muted numberOfLines={1}>{product.name}</Muted>}
          <Muted>تنقص الكمية من المخزون وتُسجَّل خسارةً في الحسابات.</Muted>
        </>
      }
    >
      {product && <WriteOffForm product={product} start={start} onDone={finish} />}
    </ExpenseSheet>
  )
}

type WriteOffFormProps = {
  product: Product
  start: WriteOffStart
  onDone: (writtenOff: WrittenOff) => void
}

function WriteOffForm({ product: asOpened, start, onDone }: WriteOffFormProps) {
  // Another phone may sell of it while the sheet is open.
  const product = useProduct(asOpened.id) ?? asOpened
  const form = useWriteOff(product, start, onDone)
  // Also reached when the last piece is sold while the sheet is open; the form then gives way to
  // this line.
  if (form.sources.length === 0) return <Muted>لا مخزون من هذا الصنف لإتلافه.</Muted>
  // Devices and quantity can be asked side by side. Of 3 phones, 2 with numbers, the quantity
  // field stands for the 1 without, and its hint says so.
  return (
    <>
      {form.asksSource && (
        <Picker
          label="تاريخ الانتهاء"
          options={form.sources}
          value={form.sourceId}
          onChange={form.setSourceId}
        />
      )}
      {form.devices && <DevicesField product={product} devices={form.devices} />}
      {form.asksQty && (
        <Field
          label={`الكمية (${product.unit || 'حبة'})`}
          hint={`الموجود${form.devices ? ' دون أرقام' : ''}: ${inPacks(form.available, product)}`}
        >
          <NumericInput aria-label="الكمية المُتلَفة" value={form.qtyText} onChangeText={form.setQtyText} />
        </Field>
      )}
      <Field label="السبب">
        <Segmented options={KINDS} value={form.kind} onChange={form.setKind} />
      </Field>
      <Field label="ملاحظة" hint="اختيارية.">
        <Input maxLength={200} value={form.note} onChangeText={form.setNote} />
      </Field>
      <RefusalNote text={form.error} />
      <Button variant="danger" busy={form.isBusy} disabled={!form.isReady} onPress={form.save}>
        إتلاف
      </Button>
    </>
  )
}
