import { useState } from 'react'

import { ChoiceField } from '@/ui/pickers/ChoiceField'
import type { BillSupplier } from './purchaseForm'
import { SupplierPicker } from './SupplierPicker'

type SupplierFieldProps = {
  supplier: BillSupplier | undefined
  placeholder: string
  /** Only those who have an account already. */
  isKnown?: boolean
  onChoose: (supplier: BillSupplier) => void
  /** Where there need not be one. */
  onClear?: () => void
}

/** From whom goods came, or to whom they go back. */
export function SupplierField({ supplier, placeholder, isKnown, onChoose, onClear }: SupplierFieldProps) {
  const [isChoosing, setChoosing] = useState(false)
  return (
    <>
      <ChoiceField
        label="المورّد"
        value={supplier?.name}
        placeholder={placeholder}
        onOpen={() => setChoosing(true)}
        onClear={onClear}
      />
      {isChoosing && (
        <SupplierPicker
          isKnown={isKnown}
          onPick={(chosen) => {
            onChoose(chosen)
            setChoosing(false)
          }}
          onClose={() => setChoosing(false)}
        />
      )}
    </>
  )
}
