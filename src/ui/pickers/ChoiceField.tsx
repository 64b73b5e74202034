import { Field } from '@/ui/forms/Field'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { ClearableBox } from './ChoiceBox'

type ChoiceFieldProps = {
  label: string
  hint?: string
  /** Empty or absent shows the placeholder. */
  value: string | undefined
  placeholder?: string
  onOpen: () => void
  /** Offers a cross that takes the choice back. */
  onClear?: () => void
  readOnly?: boolean
  /** The "next" key opens it while nothing is chosen. It passes the others by. */
  reachable?: boolean
}

/** The field of a choice that is made in a page sheet of its own. */
export function ChoiceField(props: ChoiceFieldProps) {
  const { label, hint, value, placeholder = 'اختر', onOpen, onClear, readOnly, reachable = false } = props
  const { c } = useTheme()
  const shown = value || placeholder
  return (
    <Field label={label} hint={hint}>
      <ClearableBox
        aria-label={`${label}: ${shown}`}
        reachable={reachable && !value}
        readOnly={readOnly}
        onReach={onOpen}
        onPress={onOpen}
        mark={<LineIcon name="down" color={c.muted} />}
        clearLabel={`امسح ${label}`}
        onClear={value ? onClear : undefined}
      >
        <Text tone={value ? c.ink : c.muted} numberOfLines={1} grow>
          {shown}
        </Text>
      </ClearableBox>
    </Field>
  )
}
