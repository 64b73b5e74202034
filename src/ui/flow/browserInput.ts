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

/**
 * Selects at once, or a digit typed on a busy device would join the old text, and again after the press that gave the
 * focus, which takes the selection away. By then a digit may have come, which the next one must not write over.
 */
function withTextSelected({ onFocus, ...props }: TextInputProps): TextInputProps {
  return {
    ...props,
    selectTextOnFocus: false,
    onFocus(event) {
      onFocus?.(event)
      const { target } = event
      if (!(target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement)) return
      let isTyping = false
      const typed = () => {
        isTyping = true
      }
      target.addEventListener('input', typed)
      target.select()
      setTimeout(() => {
        target.removeEventListener('input', typed)
        if (document.activeElement === target && !isTyping) target.select()
      })
    },
  }
}
