/*
 * Draws the page on which a style is made or changed. Whether `opened` is given decides the header
 * and whether the card for ungrouping stands below the form; the form itself gets the same value
 * and takes its mode from it. A save leaves through `onSaved`, so the caller chooses what comes
 * next, while ungrouping goes to the product list by itself.
 */
import { router } from 'expo-router'
import { StyleSheet } from 'react-native'

import { deleteStyle } from '@/books/catalogue/styles/deleteStyle'
import type { ProductStyle } from '@/core/catalogue/styles'
import type { RecordId } from '@/core/records/record'
import { showAlert } from '@/platform/device/alerts'
import { Button } from '@/ui/controls/Button'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { alertRefusal } from '@/ui/notices/refusals'
import { Card } from '@/ui/page/Card'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { StyleForm } from './StyleForm'

type StyleEditorProps = { opened?: ProductStyle; onSaved: (id: RecordId) => void }

export function StyleEditor({ opened, onSaved }: StyleEditorProps) {
  return (
    <Screen>
      <PageHeader title={opened ? `تعديل ${opened.name}` : 'صنف جديد بمقاسات وألوان'} back />
      <FormScroll contentContainerStyle={styles.page}>
        <StyleForm opened={opened} onSaved={onSaved} />
        {opened && <Ungroup style={opened} />}
      </FormScroll>
    </Screen>
  )
}

/**
 * Names both the button on the card and the one that confirms in the alert, so the two stay the
 * same word.
 */
const UNGROUP = 'إلغاء التجميع'

function Ungroup({ style: { id, name } }: { style: ProductStyle }) {
  const { c } = useTheme()
  // The route is replaced, so going back from the products does not return to a style that is
  // gone. If the deletion is refused, the page stays and the refusal is told.
  const ungroup = () =>
    deleteStyle(id).then(
      () => router.replace('/products'),
      (error) => alertRefusal(error, 'تعذّر الحذف'),
    )
  // Nothing is deleted by the press itself: `ungroup` hangs on the destructive button, and the
  // other one has no handler.
  const ask = () =>
    showAlert({
      title: `إلغاء تجميع «${name}»؟`,
      buttons: [
        { text: 'تراجع', style: 'cancel' },
        { text: UNGROUP, style: 'destructive', onPress: ungroup },
      ],
    })
  return (
    <Card style={styles.ungroup}>
      <Muted>
        {`إلغاء التجميع يُبقي كل مقاس ولون صنفًا مستقلًا بمخزونه وحركته، ويحذف «${name}» من المقاسات والألوان فقط.`}
      </Muted>
      <Button
        variant="danger"
        icon={<FlatIcon name="trash-bin-trash" size={18} color={c.debt} />}
        onPress={ask}
      >
        {UNGROUP}
      </Button>
    </Card>
  )
}

const styles = StyleSheet.create({
  page: { gap: 20, paddingHorizontal: 16, paddingBottom: 48 },
  ungroup: { gap: 12 },
})
