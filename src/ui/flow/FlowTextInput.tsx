import { type Ref, useEffect, useImperativeHandle, useRef, useState } from 'react'
import { Platform, TextInput, type TextInputProps } from 'react-native'

import { cleanTypedNumber, withDecimalPoint } from '@/core/values/typedNumbers'
import { decimalSeparator } from '@/platform/device/decimalSeparator'
import { useFieldLabel } from '@/ui/forms/fieldLabel'
import { useTypedField } from '@/ui/forms/typedText'
import { isTyping } from '@/ui/keyboard/keyboard'
import { ARABIC_PROPS } from '@/ui/theme/direction'
import { browserInputProps } from './browserInput'
import { isAway } from './entries'
import { NUMBER_KEYBOARDS, returnKeyOf, typedDecimal, withCommaAsPoint } from './typing'
import { useFlowEntry } from './useFlowEntry'
import { markIfLast, moveFocus } from './walk'
import { whenFocusIsFree } from './whenFocusIsFree'

export type FlowTextInputProps = Omit<TextInputProps, 'blurOnSubmit'> & {
  /** False keeps it out of the walk, as for a search box. */
  flow?: boolean
  /** Asked first when "next" is pressed; true means that the field has answered the key itself. */
  onFlowNext?: () => boolean
  /** Long text runs on in further lines, and the return key still walks on. */
  wrap?: boolean
  /** A decimal may begin with a minus. */
  signed?: boolean
  /** A decimal that never reaches a thousand, such as a rate: its comma can only be a decimal one. */
  ungrouped?: boolean
  ref?: Ref<TextInput | null>
}

const NO_CORRECTIONS = { autoCorrect: false, spellCheck: false, autoCapitalize: 'none' } as const

/**
 * The bare text field under every input of the app. For a scanner, give it `submitBehavior="submit"` and
 * an `onSubmitEditing`: it keeps the focus, and the event carries the text.
 */
export function FlowTextInput(props: FlowTextInputProps) {
  const { flow = true, onFlowNext, wrap = false, signed = false, ungrouped = false, ref, ...rest } = props
  const numberKind = NUMBER_KEYBOARDS.get(rest.keyboardType)
  // Of "12,500", a deleted digit would leave a comma that reads as a decimal one.
  const isGrouped = numberKind === 'decimal' && rest.value?.includes(',')
  const given = isGrouped ? { ...rest, value: rest.value?.replaceAll(',', '') } : rest
  const element = useRef<TextInput>(null)
  const lastTyped = useRef<string>(undefined)
  const lastReceived = useRef('')
  const untouched = useRef<string>(undefined)
  const isPointComma = useRef(false)
  const [isLast, setLast] = useState(false)
  const label = useFieldLabel()
  useImperativeHandle<TextInput | null, TextInput | null>(ref, () => element.current, [])

  const text = () => given.value ?? lastTyped.current ?? given.defaultValue ?? ''
  useTypedField(() => untouched.current !== undefined && text() !== untouched.current)
  const entry = useFlowEntry(
    {
      stop: false,
      node: () => element.current,
      enabled: () => given.editable !== false && !given.readOnly,
      empty: () => text().trim() === '',
      focused: () => Boolean(element.current?.isFocused()),
      take: () => element.current?.focus(),
      release: () => element.current?.blur(),
      isLast: () => isLast,
      setLast,
      onNext: () => onFlowNext?.() ?? false,
    },
    flow,
  )

  useEffect(() => {
    if (Platform.OS !== 'web' || !given.autoFocus) return
    const field = element.current as unknown as Node | null
    return whenFocusIsFree(field, () => isTyping() || entry.take())
  }, [given.autoFocus, entry])

  const cleaned = (received: string) => {
    const typed = ungrouped ? withCommaAsPoint(received) : received
    if (!numberKind) return typed
    if (numberKind !== 'decimal') return cleanTypedNumber(typed, numberKind)
    if (decimalSeparator() !== ',') {
      // Only thousands are parted with the Latin comma there.
      const plain = cleanTypedNumber(typed.replaceAll('،', '.'), numberKind, signed)
      // A key may come before the field has dropped the comma of the one before.
      const isByKey = plain === text() || [text(), lastReceived.current].includes(typed.slice(0, -1))
      return isByKey ? plain : cleanTypedNumber(withDecimalPoint(typed), numberKind, signed)
    }

    const decimal = typedDecimal({ text: text(), isComma: isPointComma.current }, typed)
    isPointComma.current = decimal.isComma
    return cleanTypedNumber(withDecimalPoint(decimal.text), numberKind, signed)
  }

  const multiline = given.multiline ?? wrap
  const returnKey = returnKeyOf({ flow, takesNewLines: multiline && !wrap, isLast })
  const input: TextInputProps = {
    ...(numberKind && NO_CORRECTIONS),
    ...given,
    multiline,
    'aria-label': given['aria-label'] ?? given.accessibilityLabel ?? label,
    returnKeyType: given.returnKeyType ?? returnKey.returnKeyType,
    submitBehavior: given.submitBehavior ?? returnKey.submitBehavior,
    onSubmitEditing: given.onSubmitEditing ?? (returnKey.walks ? () => moveFocus() : undefined),
    onChangeText(typed) {
      untouched.current ??= text()
      lastTyped.current = cleaned(typed)
      lastReceived.current = typed
      given.onChangeText?.(lastTyped.current)
    },
    onFocus(event) {
      if (flow && isAway(entry.scope)) return entry.release()
      given.onFocus?.(event)
      if (flow) markIfLast(entry)
    },
  }

  return (
    <TextInput
      {...ARABIC_PROPS}
      {...(Platform.OS === 'web' ? browserInputProps(input) : input)}
      ref={element}
    />
  )
}
