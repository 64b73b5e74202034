import { Picker } from './Picker'

type NumberPickerProps = {
  title?: string
  value: number
  options: readonly { readonly value: number; readonly label: string }[]
  onChange: (value: number) => void
}

/** A choice among figures that each have words of their own. It stands in a settings row, outside the "next" walk. */
export function NumberPicker({ title, value, options, onChange }: NumberPickerProps) {
  return (
    <Picker
      flow={false}
      title={title}
      options={options.map((option) => ({ value: String(option.value), label: option.label }))}
      value={String(value)}
      onChange={(chosen) => onChange(Number(chosen))}
    />
  )
}
