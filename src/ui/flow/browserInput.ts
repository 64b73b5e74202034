/**
 * Teaches the browser's text field what the phone's knows: `submitBehavior`, growing with its text, and selecting it
 * on focus without a digit being lost.
 */
import type { TextInputProps, TextInputSubmitEditingEvent, TextStyle } from 'react-native'

const GROWS_WITH_ITS_TEXT = { fieldSizing: 'content' } as TextStyle

export function browserInputProps(given: TextInputProps): TextInputProps {
  const props = given.selectTextOnFocus ? withTextSelected(given) : given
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

/** Where the device is busy, the first digit may come before the selection. The second would then write over it. */
function withTextSelected({ onFocus, ...props }: TextInputProps): TextInputProps {
  return {
    ...props,
    selectTextOnFocus: false,
    onFocus(event) {
      onFocus?.(event)
      const { target } = event
      if (!(target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement)) return
      const text = target.value
      // Safari selects nothing while the press that gave the focus is still under way.
      setTimeout(() => {
        if (document.activeElement === target && target.value === text) target.select()
      })
    },
  }
}
