/*
 * Form that adds one more size to a dish, as a product with its own price and, if wanted, a
 * multiplied copy of another size's recipe. Typed text stays text in the fields; price, source and
 * factor are worked out from it on each render, and the save sends those worked-out values. The
 * list of recipe sources decides whether the ingredient fields appear at all, and onDone closes
 * the form after a write or a cancel.
 */
import { addMenuSize } from '@/books/catalogue/dishSizes'
import type { Product } from '@/core/catalogue/product'
import { hasRecipe } from '@/core/catalogue/recipes'
import { parseMoney } from '@/core/values/money'
import { writeMenu } from '@/features/food/menu/writeMenu'
import { useSetting } from '@/store/views/settings'
import { Field } from '@/ui/forms/Field'
import { Input, NumericInput } from '@/ui/forms/Input'
import { PanelForm } from '@/ui/forms/PanelForm'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { Picker } from '@/ui/pickers/Picker'
import { Muted } from '@/ui/text/Muted'
import { BrokenPieces } from './BrokenPieces'
import { type DishSize, factorOf } from './sizeForms'

type AddSizeProps = { dish: Product; sizes: readonly DishSize[]; onDone: () => void }

const LONGEST_LABEL = 20

const NO_RECIPE = { value: '', label: 'بدون مكونات الآن' }

export function AddSize({ dish, sizes, onDone }: AddSizeProps) {
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  // With fewer than two sizes the dish has no named size yet, so the form also asks what the
  // present one is to be called.
  const isFirst = sizes.length < 2
  // The first time, the dish itself is the only possible source. Products without a recipe drop
  // out, which can leave this empty; the picker is then hidden and sourceId starts as ''.
  const sources = (isFirst ? [{ label: 'الحالي', product: dish }] : sizes).filter(({ product }) =>
    hasRecipe(product),
  )
  const { fields, type, isTyped, id } = useTypedFields(
    () => ({ ownLabel: '', label: '', price: '', factor: '', sourceId: sources[0]?.product.id ?? '' }),
    `dish size ${dish.id}`,
  )
  const { isBusy, error, submit } = useSubmit()

  // The form counts as incomplete unless price > 0, a test that NaN fails just as zero does.
  const price = parseMoney(fields.price, decimals)
  // The value '' of NO_RECIPE matches no product, so source is undefined. That hides the factor
  // field and leaves recipeFrom and factor out of the write below.
  const source = sources.find(({ product }) => product.id === fields.sourceId)?.product
  // A typed 1.5 is used as it is; with the field left empty the factor falls back to the
  // suggestion, which the field shows as its placeholder.
  const { suggested, factor } = factorOf(fields.factor, source, price)

  const save = () =>
    submit(async () => {
      const size = { id, baseId: dish.id, label: fields.label, price }
      const recipe = source && { recipeFrom: source.id, factor }
      await writeMenu(() =>
        addMenuSize({ ...size, ...recipe, ...(isFirst && { baseLabel: fields.ownLabel }) }),
      )
      // Reached only if the write succeeds. A refused one throws before this, so the form stays
      // open with what was typed.
      onDone()
    })

  return (
    <PanelForm
      action="أضف الحجم"
      busy={isBusy}
      incomplete={!fields.label.trim() || !(price > 0)}
      error={error}
      hasUnsavedWork={isTyped}
      onSave={save}
      onCancel={onDone}
    >
      {isFirst && (
        <Field
          label="اسم الحجم الحالي"
          hint={`يصبح «${dish.name}» بسعره الحالي هذا الحجم. إذا تركته فارغًا يُسمّى «عادي».`}
        >
          <Input
            placeholder="مثلًا: صغير"
            maxLength={LONGEST_LABEL}
            value={fields.ownLabel}
            onChangeText={(ownLabel) => type({ ownLabel })}
          />
        </Field>
      )}
      <Field label="اسم الحجم الجديد">
        <Input
          placeholder="مثلًا: كبير"
          maxLength={LONGEST_LABEL}
          value={fields.label}
          onChangeText={(label) => type({ label })}
        />
      </Field>
      <Field label={`سعره (${symbol})`}>
        <NumericInput placeholder="0" value={fields.price} onChangeText={(text) => type({ price: text })} />
      </Field>
      {sources.length > 0 && (
        <Picker
          label="المكونات"
          value={fields.sourceId}
          options={[
            NO_RECIPE,
            ...sources.map(({ label, product }) => ({ value: product.id, label: `انسخ مكونات ${label}` })),
          ]}
          onChange={(sourceId) => type({ sourceId })}
        />
      )}
      {source && (
        <Field label="مضروبة في" hint="1.5 يعني الكمية مرة ونصف. الرقم مقترح من السعرين.">
          <NumericInput
            placeholder={String(suggested)}
            value={fields.factor}
            onChangeText={(text) => type({ factor: text })}
          />
        </Field>
      )}
      <BrokenPieces recipe={source?.recipe} factor={factor} />
      <Muted size={12}>يصبح صنفًا جديدًا في «الأصناف» بالتصنيف نفسه، ويُعدَّل سعره ومكوناته من هناك.</Muted>
    </PanelForm>
  )
}
