/*
 * Shows the chosen devices with a way to remove each, and opens a sheet to pick more; the choice
 * itself belongs to the caller's `devices`.
 */
import { useState } from 'react'

import type { Product } from '@/core/catalogue/product'
import { LineUnits } from '@/features/sales/editor/LineUnits'
import { UnitSheet } from '@/features/sales/editor/UnitSheet'
import { Field } from '@/ui/forms/Field'
import type { Devices } from './useDevices'

/** Which of a product's numbered devices are meant. */
export function DevicesField({ product, devices }: { product: Product; devices: Devices }) {
  // The sheet is mounted only while this is true, so every opening starts afresh.
  const [isPicking, setPicking] = useState(false)
  return (
    <Field label="الأجهزة بأرقامها">
      <LineUnits units={devices.chosen} onRemove={devices.remove} onPick={() => setPicking(true)} />
      {isPicking && (
        <UnitSheet
          product={product}
          productId={product.id}
          units={devices.onOffer}
          onAdd={(units) => {
            // One confirmation adds all ticked units, then closes the sheet.
            devices.add(units)
            setPicking(false)
          }}
          onClose={() => setPicking(false)}
        />
      )}
    </Field>
  )
}
