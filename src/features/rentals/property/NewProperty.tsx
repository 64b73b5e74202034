/*
 * A full page for writing a new property, built on the same form state and fields as the edit
 * sheet. Saving hands the new id to a callback, which moves on to the page of the property just
 * written.
 */
import { router } from 'expo-router'
import { StyleSheet } from 'react-native'

import type { RecordId } from '@/core/records/record'
import { Button } from '@/ui/controls/Button'
import { FormBar } from '@/ui/forms/FormBar'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { useArrivalFocus } from '@/ui/keyboard/useArrivalFocus'
import { Card } from '@/ui/page/Card'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { useLeaveQuestion } from '@/ui/page/useLeaveQuestion'
import { PropertyFields } from './PropertyFields'
import { usePropertyForm } from './usePropertyForm'

/**
 * Replaces the history entry instead of pushing, so that going back does not land on the form
 * again.
 */
const openInstead = (id: RecordId) => router.replace({ pathname: '/property/[id]', params: { id } })

export function NewProperty() {
  // leaveFreely is declared on the next line, yet this is sound: the callback reads it only once a
  // save has finished, long after the render has set it.
  const form = usePropertyForm(undefined, (id) => leaveFreely(() => openInstead(id)))
  const leaveFreely = useLeaveQuestion(form.isTyped)
  const mayFocus = useArrivalFocus()
  const bar = (
    <FormBar>
      <RefusalNote text={form.error} />
      <Button busy={form.isBusy} disabled={!form.fields.name.trim()} onPress={form.save}>
        حفظ
      </Button>
    </FormBar>
  )
  return (
    <Screen>
      <PageHeader title="عقار جديد" back />
      <FormScroll footer={bar} contentContainerStyle={styles.page}>
        <Card style={styles.card}>
          <PropertyFields {...form} autoFocus={mayFocus} />
        </Card>
      </FormScroll>
    </Screen>
  )
}

const styles = StyleSheet.create({ page: { padding: 16, paddingTop: 0 }, card: { gap: 14 } })
