import type { PropsWithChildren } from 'react'
import { StyleSheet, View } from 'react-native'

import { Button } from '@/ui/controls/Button'
import { FlowScope } from '@/ui/flow/FlowScope'
import { useLeaveQuestion } from '@/ui/page/useLeaveQuestion'
import { RefusalNote } from './RefusalNote'

type PanelFormProps = PropsWithChildren<{
  /** What its main button says. */
  action: string
  busy: boolean
  /** Something is still missing without which nothing can be saved. */
  incomplete?: boolean
  error: string | undefined
  /** Whoever leaves the page is asked first. */
  hasUnsavedWork: boolean
  onSave: () => void
  onCancel: () => void
}>

/** A short form that opens in the place of a panel where its record will stand. */
export function PanelForm(props: PanelFormProps) {
  const { action, busy, incomplete, error, hasUnsavedWork, onSave, onCancel, children } = props
  useLeaveQuestion(hasUnsavedWork)
  return (
    <FlowScope>
      <View style={styles.form}>
        {children}
        <RefusalNote text={error} />
        <View style={styles.buttons}>
          <Button busy={busy} disabled={incomplete} onPress={onSave} style={styles.save}>
            {action}
          </Button>
          <Button variant="secondary" disabled={busy} onPress={onCancel}>
            إلغاء
          </Button>
        </View>
      </View>
    </FlowScope>
  )
}

const styles = StyleSheet.create({
  form: { gap: 12, paddingHorizontal: 14, paddingBottom: 14 },
  buttons: { flexDirection: 'row', gap: 10 },
  save: { flex: 1 },
})
