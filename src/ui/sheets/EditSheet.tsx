import { StyleSheet } from 'react-native'

import { FormBar } from '@/ui/forms/FormBar'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { PageSheet, type PageSheetProps } from './PageSheet'

/** The full-page sheet for a longer form. A footer stands on the keyboard. */
export function EditSheet({ footer, children, ...sheet }: PageSheetProps) {
  return (
    <PageSheet {...sheet} avoidsKeyboard={false} reachesEdge={Boolean(footer)}>
      <FormScroll contentContainerStyle={styles.form} footer={footer && <FormBar>{footer}</FormBar>}>
        {children}
      </FormScroll>
    </PageSheet>
  )
}

const styles = StyleSheet.create({ form: { padding: 16, gap: 14 } })
