import { useEffect } from 'react'
import { BackHandler, Platform } from 'react-native'

/** While there is an `onBack`, Android's back key calls it and leaves the page standing. */
export function useBackKey(onBack: (() => void) | undefined): void {
  useEffect(() => {
    if (!onBack || Platform.OS === 'web') return
    const listening = BackHandler.addEventListener('hardwareBackPress', () => {
      onBack()
      return true
    })
    return () => listening.remove()
  }, [onBack])
}
