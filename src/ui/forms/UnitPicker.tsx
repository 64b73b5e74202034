import { Picker } from '@/ui/pickers/Picker'

type Size = { readonly unit: string; readonly per: number }

type Units<Pack = Size> = {
  /** The product's own unit. */
  base: string | undefined
  packs: readonly Pack[]
}

type UnitPickerProps<Pack> = Units<Pack> & {
  label: string
  /** One of the packs, or nothing for the base unit. */
  value: Pack | undefined
  /** Only for another one than before. */
  onChange: (pack: Pack | undefined) => void
}

/** A can that is sold out of its carton is no number of cartons. */
export function packLabel({ unit, per }: Size, base: string): string {
  return per < 1 ? unit : `${unit} (${per} ${base})`
}

/** The base unit has the empty text as its value. */
export function unitOptions({ base, packs }: Units) {
  const piece = base?.trim() || 'حبة'
  return [
    { value: '', label: piece },
    ...packs.map((pack) => ({ value: pack.unit, label: packLabel(pack, piece) })),
  ]
}

/** Asks whether the goods of a line are counted by the piece or by the pack. */
export function UnitPicker<Pack extends Size>(props: UnitPickerProps<Pack>) {
  const { label, base, packs, value, onChange } = props
  // By their places: one name may stand there in two sizes.
  const options = unitOptions({ base, packs }).map((option, place) => ({ ...option, value: String(place) }))
  const chosen = value ? packs.indexOf(value) + 1 : 0
  const choose = (place: string) => {
    if (place !== String(chosen)) onChange(packs[Number(place) - 1])
  }
  return <Picker label={label} flow={false} value={String(chosen)} options={options} onChange={choose} />
}
