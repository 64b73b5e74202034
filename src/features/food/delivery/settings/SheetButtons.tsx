import { Pressable, StyleSheet } from 'react-native'

import { Button } from '@/ui/controls/Button'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'

type SheetButtonsProps = {
  error: string | undefined
  isBusy: boolean
  onSave: () => void
  deletion: string
  /** Absent for something that is not there yet. */
  onDelete: (() => void) | undefined
}

/** What ends the sheet of a zone or an app: it is saved, or it goes. */
export function SheetButtons({ error, isBusy, onSave, deletion, onDelete }: SheetButtonsProps) {
  const { c } = useTheme()
  return (
    <>
      <RefusalNote text={error} />
      <Button busy={isBusy} onPress={onSave}>
        احفظ
      </Button>
      {onDelete && (
        <Pressable
          role="button"
          disabled={isBusy}
          onPress={onDelete}
          style={({ pressed }) => [styles.link, (pressed || isBusy) && styles.dimmed]}
        >
          <Text bold size={14} align="center" tone={c.debt}>
            {deletion}
          </Text>
        </Pressable>
      )}
    </>
  )
}

const styles = StyleSheet.create({
  link: { minHeight: TOUCH_TARGET, justifyContent: 'center' },
  dimmed: { opacity: 0.5 },
})
