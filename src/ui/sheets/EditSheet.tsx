import { StyleSheet } from 'react-native'

import { FormScroll } from '@/ui/keyboard/FormScroll'
import { PageSheet, type PageSheetProps } from './PageSheet'

/** The full-page sheet for a longer form. */
export function EditSheet({ children, ...sheet }: Omit<PageSheetProps, 'avoidsKeyboard'>) {
  return (
    <PageSheet {...sheet} avoidsKeyboard={false}>
      <FormScroll contentContainerStyle={styles.form}>{children}</FormScroll>
    </PageSheet>
  )
}

const styles = StyleSheet.create({ form: { padding: 16, gap: 14 } })
