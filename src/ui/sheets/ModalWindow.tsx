/** The phone's window above the page. The browser has its own in `ModalWindow.web.tsx`. */
import type { PropsWithChildren } from 'react'
import { Modal, StyleSheet } from 'react-native'
import { GestureHandlerRootView } from 'react-native-gesture-handler'

export type ModalWindowProps = PropsWithChildren<{
  visible: boolean
  /** It slides in as a whole. Otherwise it is transparent, and its content moves by itself. */
  slides?: boolean
  /** What a screen reader calls it. */
  label?: string
  /** The back button, Escape, or the screen reader's escape gesture. */
  onRequestClose: () => void
  /** iOS alone takes time over closing a window, and tells here when it is done. */
  onDismiss?: () => void
}>

export function ModalWindow({
  visible,
  slides,
  label,
  onRequestClose,
  onDismiss,
  children,
}: ModalWindowProps) {
  return (
    <Modal
      visible={visible}
      transparent
      statusBarTranslucent
      navigationBarTranslucent
      animationType={slides ? 'slide' : 'none'}
      onRequestClose={onRequestClose}
      onDismiss={onDismiss}
    >
      {/* On Android the app's own gesture root does not reach into another window. */}
      <GestureHandlerRootView
        aria-modal
        aria-label={label}
        onAccessibilityEscape={onRequestClose}
        style={styles.root}
      >
        {children}
      </GestureHandlerRootView>
    </Modal>
  )
}

const styles = StyleSheet.create({ root: { flex: 1 } })
