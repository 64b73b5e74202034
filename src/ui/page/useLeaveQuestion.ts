import { useNavigation } from 'expo-router'
import { usePreventRemove } from 'expo-router/react-navigation'
import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react'

import { showAlert } from '@/platform/device/alerts'
import { holdPage } from '@/platform/device/leaving'
import { goBack } from './goBack'
import { usePageFocus } from './pageNavigation'

/**
 * Asks before a page is left on which something was typed and not saved, whichever way it is left. `onDiscard` runs
 * when the user agrees to lose it. Gives the way out that nobody is asked about: once all is saved.
 */
export function useLeaveQuestion(
  hasUnsavedWork: boolean,
  onDiscard?: () => void,
): (leave: () => void) => void {
  const navigation = useNavigation()
  // The way out that the user has agreed to. It is taken once nothing holds the page any longer.
  const [agreed, setAgreed] = useState<{ readonly leave: () => void }>()
  const isFocused = usePageFocus()
  const isHeld = isFocused && hasUnsavedWork && !agreed
  const form = useRef<Form>({})

  const askFor = useCallback(
    (leave: () => void) =>
      askOnce(leave, form.current, (goOn) => {
        onDiscard?.()
        setAgreed({ leave: goOn })
      }),
    [onDiscard],
  )
  usePreventRemove(isHeld, ({ data }) => askFor(() => navigation.dispatch(data.action)))
  const askBeforeBack = useEffectEvent(() => askFor(goBack))
  useEffect(() => (isHeld ? holdPage(() => askBeforeBack()) : undefined), [isHeld])
  // Back was pressed while it was being saved: the question would outlast the page, and say that nothing was saved.
  useEffect(() => {
    const { current } = form
    return isHeld ? () => stopAsking(current) : undefined
  }, [isHeld])
  useEffect(() => agreed?.leave(), [agreed])
  return useCallback((leave) => setAgreed({ leave }), [])
}

/** Only told apart from others. */
type Form = object

type Release = (goOn: () => void) => void

/** Several forms of one page may hold it together. The user is asked once for them all, and leaves once. */
let holding: ReadonlyMap<Form, Release> = new Map()
let withdraw: (() => void) | undefined

function askOnce(leave: () => void, form: Form, release: Release): void {
  const isAsked = holding.size > 0
  holding = new Map(holding).set(form, release)
  if (isAsked) return
  const letGo = () => {
    const [first, ...others] = holding.values()
    holding = new Map()
    for (const other of others) other(() => undefined)
    first?.(leave)
  }
  const stay = () => {
    holding = new Map()
  }
  withdraw = askToDiscard(letGo, stay)
}

/** The form has nothing more to lose. */
function stopAsking(form: Form): void {
  if (!holding.has(form)) return
  holding = new Map([...holding].filter(([each]) => each !== form))
  if (holding.size === 0) withdraw?.()
}

export function askToDiscard(onDiscard: () => void, onStay?: () => void): () => void {
  return showAlert({
    title: 'الخروج دون حفظ؟',
    message: 'ما كتبته هنا لم يُحفظ بعد.',
    buttons: [
      { text: 'أكمل الكتابة', style: 'cancel', onPress: onStay },
      { text: 'اخرج', style: 'destructive', onPress: onDiscard },
    ],
    onDismiss: onStay,
  })
}
