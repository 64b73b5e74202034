import { useState } from 'react'

import { Input } from '@/ui/forms/Input'
import type { PickerOption } from './OptionSheet'
import { Picker } from './Picker'

type PickOrTypeProps = {
  label: string
  hint?: string
  options: readonly PickerOption[]
  /** The value of the chosen option; the empty text for none of them. */
  value: string
  onChoose: (value: string) => void
  /** The last option, which is for what the others lack. */
  otherLabel: string
  typed: string
  onType: (text: string) => void
  placeholder?: string
  maxLength?: number
}

/** Stands for what is still to be typed. */
const OTHER = '__other'

/** A choice that may also be typed. Of the two, one is always empty unless they are the same. */
export function PickOrType(props: PickOrTypeProps) {
  const { label, hint, options, value, onChoose, otherLabel, typed, onType, placeholder, maxLength } = props
  const [isTyping, setTyping] = useState(typed !== '' && !options.some((option) => option.value === typed))

  const choose = (choice: string) => {
    setTyping(choice === OTHER)
    onType('')
    onChoose(choice === OTHER ? '' : choice)
  }
  const takeTyped = (text: string) => {
    setTyping(true)
    onChoose('')
    onType(text.slice(0, maxLength))
  }

  return (
    <>
      <Picker
        label={label}
        hint={hint}
        value={isTyping ? OTHER : value}
        options={[...options, { value: OTHER, label: otherLabel }]}
        onChange={choose}
        onType={takeTyped}
      />
      {isTyping && (
        <Input
          aria-label={label}
          placeholder={placeholder}
          maxLength={maxLength}
          value={typed}
          onChangeText={onType}
        />
      )}
    </>
  )
}
