/** Teaches the browser's text field what the phone's knows: `submitBehavior`, and growing with its text. */
import type { TextInputProps, TextInputSubmitEditingEvent, TextStyle } from 'react-native'

const GROWS_WITH_ITS_TEXT = { fieldSizing: 'content' } as TextStyle

export function browserInputProps(props: TextInputProps): TextInputProps {
  const { multiline, submitBehavior, onKeyPress, onSubmitEditing } = props
  const blurOnSubmit = submitBehavior === 'blurAndSubmit'
  if (!multiline) return { ...props, blurOnSubmit }

  return {
    ...props,
    blurOnSubmit,
    style: [GROWS_WITH_ITS_TEXT, props.style],
    // A field of several lines would submit only by giving up the focus.
    onKeyPress(event) {
      onKeyPress?.(event)
      const { target } = event
      if (submitBehavior !== 'submit' || event.nativeEvent.key !== 'Enter') return
      event.preventDefault()
      const text = target instanceof HTMLTextAreaElement ? target.value : ''
      onSubmitEditing?.({ ...event, nativeEvent: { text } } as TextInputSubmitEditingEvent)
    },
  }
}
