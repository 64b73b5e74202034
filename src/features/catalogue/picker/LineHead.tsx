/*
 * Draws the top of a document line: a box that names the product and opens the choice of another,
 * and beside it an optional button that removes the line. It keeps no state of its own. Both
 * actions receive the line's key, so one `actions` object can serve many lines.
 */
import { StyleSheet, View } from 'react-native'

import type { RecordId } from '@/core/records/record'
import { RecordPhoto } from '@/features/attachments/photos/RecordPhoto'
import { Chip } from '@/ui/controls/Chip'
import { IconButton } from '@/ui/controls/IconButton'
import { LineIcon } from '@/ui/icons/LineIcon'
import { ChoiceBox } from '@/ui/pickers/ChoiceBox'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { isBlankLine } from './picks'

type LineHeadProps = {
  /**
   * Derived from the parameter of `isBlankLine`, so whatever that test needs to see must be
   * supplied here too.
   */
  line: Parameters<typeof isBlankLine>[0] & {
    readonly key: string
    readonly productId?: RecordId
    readonly toCatalogue?: boolean
  }
  /** In place of the name alone. */
  shown?: string
  isRemovable: boolean
  removeLabel?: string
  actions: {
    /** `reached`: by the keyboard's "next" key. */
    readonly pickProduct: (key: string, reached: boolean) => void
    readonly remove: (key: string) => void
  }
}

/** What a line of a document names, the way to another product, and the button that takes the line off. */
export function LineHead(props: LineHeadProps) {
  // The defaults apply to undefined alone: an empty `shown` stays empty. A line without a name
  // still gets a spoken label for its remove button, through the general word.
  const { line, shown = line.name, isRemovable, removeLabel = `أزل ${line.name || 'السطر'}`, actions } = props
  const { c } = useTheme()
  const { key } = line
  // Decides more than the wording: a blank line gets the accent border and muted text, and is the
  // one kind that is `reachable`, so a filled line is opened by a press.
  const isBlank = isBlankLine(line)
  return (
    <View style={styles.head}>
      <ChoiceBox
        aria-label={isBlank ? 'اختر الصنف' : line.name}
        reachable={isBlank}
        onReach={() => actions.pickProduct(key, true)}
        onPress={() => actions.pickProduct(key, false)}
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
      {isRemovable && (
        <IconButton label={removeLabel} onPress={() => actions.remove(key)}>
          <LineIcon name="close" size={16} color={c.inkSoft} />
        </IconButton>
      )}
    </View>
  )
}

/**
 * `flex: 1` gives the box the width that the remove button leaves, or the whole row without that
 * button.
 */
const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  choice: { flex: 1 },
})
