import { useNavigation } from 'expo-router'
import { usePreventRemove } from 'expo-router/react-navigation'
import { useCallback, useEffect, useEffectEvent, useState } from 'react'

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

  const askFor = useCallback(
    (leave: () => void) =>
      askOnce(leave, (goOn) => {
        onDiscard?.()
        setAgreed({ leave: goOn })
      }),
    [onDiscard],
  )
  usePreventRemove(isHeld, ({ data }) => askFor(() => navigation.dispatch(data.action)))
  const askBeforeBack = useEffectEvent(() => askFor(goBack))
  useEffect(() => (isHeld ? holdPage(() => askBeforeBack()) : undefined), [isHeld])
  useEffect(() => agreed?.leave(), [agreed])
  return useCallback((leave) => setAgreed({ leave }), [])
}

type Release = (goOn: () => void) => void

/** Several forms of one page may hold it together. The user is asked once for them all, and leaves once. */
let holding: readonly Release[] = []

function askOnce(leave: () => void, release: Release): void {
  holding = [...holding, release]
  if (holding.length > 1) return
  const letGo = () => {
    const [first, ...others] = holding
    holding = []
    for (const other of others) other(() => undefined)
    first?.(leave)
  }
  const stay = () => {
    holding = []
  }
  askToDiscard(letGo, stay)
}

export function askToDiscard(onDiscard: () => void, onStay?: () => void): void {
  showAlert({
    title: 'الخروج دون حفظ؟',
    message: 'ما كتبته هنا لم يُحفظ بعد.',
    buttons: [
      { text: 'أكمل الكتابة', style: 'cancel', onPress: onStay },
      { text: 'اخرج', style: 'destructive', onPress: onDiscard },
    ],
    onDismiss: onStay,
  })
}
