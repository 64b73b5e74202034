import type { PropsWithChildren, ReactNode } from 'react'
import { StyleSheet } from 'react-native'

import { Button } from '@/ui/controls/Button'
import { FormBar } from '@/ui/forms/FormBar'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { Card } from '@/ui/page/Card'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'

type SpaceFormProps = PropsWithChildren<{
  title: string
  subtitle?: string
  /** What its button says. */
  action: string
  busy: boolean
  /** Something is still missing without which nothing can be saved. */
  incomplete: boolean
  error: string | null | undefined
  onSave: () => void
  /** Further cards under that of the fields. */
  more?: ReactNode
}>

/** A page of the space that is one form, saved by the button at its foot. */
export function SpaceForm(props: SpaceFormProps) {
  const { title, subtitle, action, busy, incomplete, error, onSave, more, children } = props
  const bar = (
    <FormBar>
      <RefusalNote text={error} />
      <Button busy={busy} disabled={incomplete} onPress={onSave}>
        {action}
      </Button>
    </FormBar>
  )
  return (
    <Screen>
      <PageHeader title={title} subtitle={subtitle} back />
      <FormScroll footer={bar} contentContainerStyle={styles.page}>
        <Card style={styles.card}>{children}</Card>
        {more}
      </FormScroll>
    </Screen>
  )
}

const styles = StyleSheet.create({
  page: { gap: 14, paddingHorizontal: 16, paddingBottom: 24 },
  card: { gap: 14 },
})
