import { useNavigation } from 'expo-router'
import { usePreventRemove } from 'expo-router/react-navigation'
import { useEffect, useState } from 'react'

import { showAlert } from '@/platform/device/alerts'
import { holdPage } from '@/platform/device/leaving'
import { goBack } from './goBack'
import { usePageFocus } from './pageNavigation'

/** Asks before a page is left on which something was typed and not saved, whichever way it is left. */
export function useLeaveQuestion(hasUnsavedWork: boolean): void {
  const navigation = useNavigation()
  // The way out that the user has agreed to. It is taken once nothing holds the page any longer.
  const [agreed, setAgreed] = useState<{ readonly leave: () => void }>()
  const isHeld = usePageFocus() && hasUnsavedWork && !agreed

  usePreventRemove(isHeld, ({ data }) =>
    ask(() => setAgreed({ leave: () => navigation.dispatch(data.action) })),
  )
  useEffect(() => (isHeld ? holdPage(() => ask(() => setAgreed({ leave: goBack }))) : undefined), [isHeld])
  useEffect(() => agreed?.leave(), [agreed])
}

function ask(onLeave: () => void): void {
  showAlert({
    title: 'الخروج دون حفظ؟',
    message: 'ما كتبته هنا لم يُحفظ بعد.',
    buttons: [
      { text: 'أكمل الكتابة', style: 'cancel' },
      { text: 'اخرج', style: 'destructive', onPress: onLeave },
    ],
  })
}
