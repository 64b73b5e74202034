import { useEffect, useEffectEvent } from 'react'
import { StyleSheet } from 'react-native'

import { holdTab } from '@/platform/device/leaving'
import { FormBar } from '@/ui/forms/FormBar'
import { TypedText, useTypedText } from '@/ui/forms/typedText'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { askToDiscard } from '@/ui/page/useLeaveQuestion'
import { PageSheet, type PageSheetProps } from './PageSheet'

export type EditSheetProps = PageSheetProps & {
  /** Whether closing it would lose something. Left out, it would where text was typed into a field. */
  isTyped?: boolean
}

/**
 * The full-page sheet for a longer form. A footer stands on the keyboard. Whoever closes it on what he has typed is
 * asked first; a form that has saved simply calls its own `onClose`.
 */
export function EditSheet({ footer, isTyped, onClose, children, ...sheet }: EditSheetProps) {
  const { fields, hasTypedText } = useTypedText()
  const wouldLose = () => isTyped ?? hasTypedText()
  const wouldLoseNow = useEffectEvent(wouldLose)
  useEffect(() => holdTab(() => wouldLoseNow()), [])
  const close = () => (wouldLose() ? askToDiscard(onClose) : onClose())
  return (
    <PageSheet {...sheet} onClose={close} avoidsKeyboard={false} reachesEdge={Boolean(footer)}>
      <TypedText value={fields}>
        <FormScroll contentContainerStyle={styles.form} footer={footer && <FormBar>{footer}</FormBar>}>
          {children}
        </FormScroll>
      </TypedText>
    </PageSheet>
  )
}

const styles = StyleSheet.create({ form: { padding: 16, gap: 14 } })
