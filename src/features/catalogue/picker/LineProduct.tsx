/*
 * Draws the product box of a document line without a remove button. It keeps no state and passes
 * no key: `onOpen` learns just how the box was opened, so the owner must already know which line
 * it belongs to.
 */
import { StyleSheet } from 'react-native'

import type { RecordId } from '@/core/records/record'
import { RecordPhoto } from '@/features/attachments/photos/RecordPhoto'
import { Chip } from '@/ui/controls/Chip'
import { LineIcon } from '@/ui/icons/LineIcon'
import { ChoiceBox } from '@/ui/pickers/ChoiceBox'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { isBlankLine } from './picks'

type LineProductProps = {
  line: Parameters<typeof isBlankLine>[0] & { readonly productId?: RecordId; readonly toCatalogue?: boolean }
  /** In place of the name alone. */
  shown?: string
  /** `reached`: by the keyboard's "next" key. */
  onOpen: (reached: boolean) => void
}

/** What a line of a document names, and the way to another product. */
export function LineProduct({ line, shown = line.name, onOpen }: LineProductProps) {
  const { c } = useTheme()
  // A blank line shows the prompt in place of `shown`, even when `shown` is given, and is the one
  // kind offered to the keyboard's walk. A filled line is labelled with its own name, not with
  // `shown`.
  const isBlank = isBlankLine(line)
  return (
    <ChoiceBox
      aria-label={isBlank ? 'اختر الصنف' : line.name}
      reachable={isBlank}
      onReach={() => onOpen(true)}
      onPress={() => onOpen(false)}
      onCard
      style={[styles.choice, isBlank && { borderColor: c.accentFg }]}
    >
      <RecordPhoto kind="product" id={line.productId} size={28} />
      <Text bold={!isBlank} tone={isBlank ? c.muted : c.ink} numberOfLines={2} grow>
        {isBlank ? 'اسم الصنف' : shown}
      </Text>
      {line.toCatalogue && <Chip tone="accent">يُحفظ</Chip>}
      <LineIcon name="down" color={c.muted} />
    </ChoiceBox>
  )
}

/**
 * Lets the box fill the free width when its parent is a row.
 */
const styles = StyleSheet.create({ choice: { flex: 1 } })
