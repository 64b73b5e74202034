import { cleanTypedPercent } from '@/core/projects/percents'
import type { FlowTextInputProps } from '@/ui/flow/FlowTextInput'
import { figureFieldStyle, Input } from '@/ui/forms/Input'

type PercentInputProps = Omit<FlowTextInputProps, 'onChange' | 'onChangeText'> & {
  onChange: (text: string) => void
}

/** Not a number field, which would drop the comma of "2,5" and make it 25. */
export function PercentInput({ onChange, ...input }: PercentInputProps) {
  return (
    <Input
      inputMode="decimal"
      placeholder="0"
      {...input}
      style={figureFieldStyle}
      onChangeText={(text) => onChange(cleanTypedPercent(text))}
    />
  )
}
