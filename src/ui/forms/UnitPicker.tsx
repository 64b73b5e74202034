import { Picker } from '@/ui/pickers/Picker'

type Units = {
  /** The product's own unit. */
  base: string | undefined
  packs: readonly { readonly unit: string; readonly per: number }[]
}

type UnitPickerProps = Units & {
  label: string
  /** That of a pack, or the empty text for the base unit. */
  value: string
  onChange: (unit: string) => void
}

/** The base unit has the empty text as its value. */
export function unitOptions({ base, packs }: Units) {
  const piece = base?.trim() || 'حبة'
  return [
    { value: '', label: piece },
    ...packs.map(({ unit, per }) => ({ value: unit, label: `${unit} (${per} ${piece})` })),
  ]
}

/** Asks whether the goods of a line are counted by the piece or by the pack. */
export function UnitPicker({ label, value, onChange, ...units }: UnitPickerProps) {
  return <Picker label={label} flow={false} value={value} options={unitOptions(units)} onChange={onChange} />
}
