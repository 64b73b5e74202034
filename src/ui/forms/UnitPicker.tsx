import { Picker } from '@/ui/pickers/Picker'

type UnitPickerProps = {
  label: string
  /** The product's own unit. */
  base: string | undefined
  packs: readonly { readonly unit: string; readonly per: number }[]
  /** That of a pack, or the empty text for the base unit. */
  value: string
  onChange: (unit: string) => void
}

/** Asks whether the goods of a line are counted by the piece or by the pack. */
export function UnitPicker({ label, base, packs, value, onChange }: UnitPickerProps) {
  const piece = base?.trim() || 'حبة'
  return (
    <Picker
      label={label}
      flow={false}
      value={value}
      options={[
        { value: '', label: piece },
        ...packs.map(({ unit, per }) => ({ value: unit, label: `${unit} (${per} ${piece})` })),
      ]}
      onChange={onChange}
    />
  )
}
