/*
 * Shows the first card of the product form: name, barcode, category and unit, and below them the
 * question that a changed unit raises. Everything typed goes up through `change` by the name of
 * its field, and comes back in `form`. The list of units is made from the catalogue, so units of
 * other products can be offered here too.
 */
import { useMemo } from 'react'

import type { Product } from '@/core/catalogue/product'
import { LIMITS, unitsOffered } from '@/core/sales/formChoices'
import type { Quantity } from '@/core/values/units'
import { CategoryField } from '@/features/catalogue/CategoryField'
import { TextField } from '@/features/parties/fields/partyInputs'
import { useData } from '@/store/state/snapshot'
import { useWords } from '@/store/views/settings'
import { PickOrType } from '@/ui/pickers/PickOrType'
import { AnotherUnitField } from './AnotherUnitField'
import { BarcodeField } from './BarcodeField'
import { FormCard } from './FormCard'
import type { EditorFields } from './useProductEditor'

type IdentityFieldsProps = EditorFields & {
  /**
   * Undefined for a new product. Then the name takes the focus, and no question about another unit
   * can appear.
   */
  product: Product | undefined
  stockCounted: Quantity
  /**
   * Handed on as the `waits` of that question.
   */
  unitWaits: number
}

/** What it is, and how it is found. */
export function IdentityFields(props: IdentityFieldsProps) {
  const { id, form, change, product, stockCounted, unitWaits } = props
  const { itemExample } = useWords()
  const catalog = useData((books) => books.catalog)
  // Made anew when the catalogue changes, not at each letter typed. The empty value stands for a
  // product without a unit.
  const units = useMemo(
    () => [
      { value: '', label: 'بدون وحدة' },
      ...unitsOffered(catalog).map((unit) => ({ value: unit, label: unit })),
    ],
    [catalog],
  )
  // Choosing a unit and typing one write the same field, so the later of the two counts. A
  // category differs: its id and its typed name are separate fields.
  return (
    <FormCard>
      <TextField
        autoFocus={!product}
        label="اسم الصنف"
        placeholder={itemExample}
        maxLength={LIMITS.name}
        value={form.name}
        onChange={(text) => change('name', text)}
      />
      <BarcodeField
        label="الباركود"
        hint="كما هو مطبوع على العبوة."
        value={form.barcode}
        productId={id}
        onChange={(text) => change('barcode', text)}
      />
      <CategoryField
        categoryId={form.categoryId}
        onChoose={(id) => change('categoryId', id)}
        categoryName={form.categoryName}
        onType={(name) => change('categoryName', name)}
      />
      <PickOrType
        label="الوحدة"
        hint="التي تُحسب بها الكمية والسعر."
        options={units}
        value={form.unit}
        onChoose={(unit) => change('unit', unit)}
        otherLabel="وحدة أخرى…"
        typed={form.unit}
        onType={(unit) => change('unit', unit)}
        placeholder="اكتب الوحدة"
        maxLength={LIMITS.unit}
      />
      {product && form.unitAnswer && (
        <AnotherUnitField
          product={product}
          answer={form.unitAnswer}
          onChange={(answer) => change('unitAnswer', answer)}
          stockCounted={stockCounted}
          salePrice={form.salePrice}
          waits={unitWaits}
        />
      )}
    </FormCard>
  )
}
