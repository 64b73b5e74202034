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
  const wasAway = useRef(false)

  const askFor = useCallback(
    (leave: () => void) =>
      askToDiscard(() => {
        onDiscard?.()
        setAgreed({ leave })
      }),
    [onDiscard],
  )
  usePreventRemove(isHeld, ({ data }) => askFor(() => navigation.dispatch(data.action)))
  const askBeforeBack = useEffectEvent(() => askFor(goBack))
  useEffect(() => {
    if (!isFocused) wasAway.current = true
    if (isHeld) return holdPage(() => askBeforeBack(), wasAway.current)
  }, [isFocused, isHeld])
  useEffect(() => agreed?.leave(), [agreed])
  return useCallback((leave) => setAgreed({ leave }), [])
}

export function askToDiscard(onDiscard: () => void): void {
  showAlert({
    title: 'الخروج دون حفظ؟',
    message: 'ما كتبته هنا لم يُحفظ بعد.',
    buttons: [
      { text: 'أكمل الكتابة', style: 'cancel' },
      { text: 'اخرج', style: 'destructive', onPress: onDiscard },
    ],
  })
}
