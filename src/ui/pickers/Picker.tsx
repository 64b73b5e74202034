import { Field } from '@/ui/forms/Field'
import { useFieldLabel } from '@/ui/forms/fieldLabel'
import { LineIcon } from '@/ui/icons/LineIcon'
import { haptic } from '@/ui/motion/haptic'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { ChoiceBox } from './ChoiceBox'
import { OptionSheet, type PickerOption } from './OptionSheet'
import { useChoiceSheet } from './useChoiceSheet'

type PickerProps<Value extends string> = {
  label?: string
  hint?: string
  /** The empty text is a value like any other. One that no option has shows the placeholder. */
  value: string | undefined
  options: readonly PickerOption<Value>[]
  /** Also called for the option that was chosen already. */
  onChange: (value: Value) => void
  /** Takes what was searched for, where no option is called that. */
  onType?: (text: string) => void
  placeholder?: string
  /** The sheet's title; the label without one. */
  title?: string
  /** False keeps it out of the walk of the "next" key. */
  flow?: boolean
  /** The field shows the chosen option's drawing too. */
  showLeading?: boolean
  readOnly?: boolean
}

/** The select field of a form. While it is empty the "next" key opens it, and goes on after the choice. */
export function Picker<Value extends string>(props: PickerProps<Value>) {
  const {
    label,
    hint,
    value,
    options,
    onChange,
    onType,
    placeholder = 'اختر',
    title,
    flow = true,
    showLeading,
    readOnly,
  } = props
  const { c } = useTheme()
  const outerLabel = useFieldLabel()
  const { isOpen, box, finish, dismiss } = useChoiceSheet(flow)
  const chosen = options.find((option) => option.value === value)
  const shown = chosen?.label ?? placeholder

  const choose = (option: PickerOption<Value>) => {
    if (option.value !== value) haptic.toggle()
    onChange(option.value)
    finish()
  }
  const takeTyped = (text: string) => {
    onType?.(text)
    finish()
  }

  return (
    <>
      <Field label={label} hint={hint}>
        <ChoiceBox
          {...box}
          aria-label={`${label ?? title ?? outerLabel ?? ''}: ${shown}`}
          reachable={flow && !chosen}
          readOnly={readOnly}
        >
          {showLeading && chosen?.leading}
          <Text tone={chosen ? c.ink : c.muted} numberOfLines={2} grow>
            {shown}
          </Text>
          {!readOnly && <LineIcon name="down" color={c.muted} />}
        </ChoiceBox>
      </Field>
      <OptionSheet
        visible={isOpen}
        title={title ?? label ?? outerLabel}
        options={options}
        chosen={chosen}
        onChoose={choose}
        onType={onType && takeTyped}
        onClose={dismiss}
      />
    </>
  )
}
