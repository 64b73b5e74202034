/*
 * Draws one category as a row with three separate targets: the picture, the name with its usage,
 * and a menu. The row keeps no state of its own. Renaming and changing the picture are handed to
 * the parent through callbacks, and the picture is reached both by its tap and from the menu.
 * Removal starts here, runs inside act, and its outcome is told through say.
 */
import { router } from 'expo-router'
import { Pressable, StyleSheet, View } from 'react-native'

import { removePfCategory } from '@/books/personal/categories'
import type { PersonalCategory } from '@/core/personal/categories'
import { categoryIcon } from '@/core/personal/icons'
import { counted, NOUNS } from '@/core/values/counted'
import { PfTile } from '@/features/personal/pieces/PfTile'
import { Chip } from '@/ui/controls/Chip'
import { MoreMenu } from '@/ui/rows/menu'
import type { MenuChoice } from '@/ui/rows/rowRecord'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { Act } from './CategoriesScreen'

/**
 * The parent supplies the count and the callbacks, so the row does not look up records or open an
 * editor itself.
 */
type CategoryLineProps = {
  category: PersonalCategory
  /** How many records name it. */
  uses: number
  act: Act
  say: (message: string) => void
  onRename: () => void
  onPicture: () => void
}

/** A tap on the picture changes it, one on the name shows its records. */
export function CategoryLine({ category, uses, act, say, onRename, onPicture }: CategoryLineProps) {
  const { c } = useTheme()
  const { id, name, archived } = category
  // With uses at 0 the words for "not used yet" stand in for a count. The same text is shown and
  // read out in the link's label.
  const usage = uses > 0 ? counted(uses, NOUNS.entry) : 'لم يُستعمل بعد'
  const remove = () =>
    act(async () => {
      // The message follows what the removal returned, not the uses prop: a category may come back
      // as archived instead of deleted, and the user must be told which of the two happened.
      const became = await removePfCategory(id)
      say(became === 'archived' ? 'التصنيف مستعمل، فأُرشف بدل حذفه' : 'حُذف التصنيف')
    })
  // Kept apart from the other choices because it is spread into the menu only while the category
  // is not archived. An archived one offers just the picture and the name.
  const removal: MenuChoice = {
    key: 'delete',
    label: 'حذف',
    icon: 'trash-bin-trash',
    danger: true,
    onPress: remove,
  }
  return (
    <View style={styles.line}>
      <Pressable
        role="button"
        aria-label={`صورة ${name}`}
        onPress={onPicture}
        style={({ pressed }) => [styles.picture, pressed && styles.pressed]}
      >
        <PfTile icon={categoryIcon(category)} size={40} />
      </Pressable>
      <Pressable
        role="link"
        aria-label={`${name}، ${usage}`}
        onPress={() => router.push({ pathname: '/personal/records', params: { category: id } })}
        style={({ pressed }) => [styles.name, pressed && { backgroundColor: c.cardAlt }]}
      >
        <View style={styles.words}>
          <Text bold numberOfLines={1} tone={archived ? c.muted : c.ink}>
            {name}
          </Text>
          <Muted size={12}>{usage}</Muted>
        </View>
        {archived && <Chip>مؤرشف</Chip>}
      </Pressable>
      <MoreMenu
        label={`خيارات ${name}`}
        items={[
          { key: 'picture', label: 'تغيير الصورة', icon: 'palette', onPress: onPicture },
          { key: 'rename', label: 'تغيير الاسم', icon: 'pen-new-square', onPress: onRename },
          ...(archived ? [] : [removal]),
        ]}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', gap: 4, paddingStart: 10, paddingEnd: 12 },
  picture: { padding: 4 },
  pressed: { opacity: 0.6 },
  name: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    minHeight: 60,
    paddingHorizontal: 8,
  },
  words: { flex: 1 },
})
