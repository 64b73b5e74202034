/** What the owner sorts his spending and his income under. */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { savePfCategory } from '@/books/personal/categories'
import type { PersonalCategory, PfCategoryKind } from '@/core/personal/categories'
import { categoryIcon } from '@/core/personal/icons'
import { IconSheet } from '@/features/personal/pieces/IconSheet'
import { SpacePage } from '@/features/personal/pieces/SpacePage'
import { usePersonalBooks } from '@/store/views/personal'
import { Segmented } from '@/ui/controls/Segmented'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { refusalText } from '@/ui/notices/refusals'
import { UndoBar } from '@/ui/notices/UndoBar'
import { Card } from '@/ui/page/Card'
import { StatePage } from '@/ui/page/StatePage'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { CategoryLine } from './CategoryLine'
import { CategoryRename } from './CategoryRename'
import { listedCategories } from './listedCategories'
import { NewCategory } from './NewCategory'

const TITLE = 'التصنيفات'

/** Runs a change, tells when it fails, and says whether it worked. */
export type Act = (change: () => Promise<unknown>) => Promise<boolean>

/**
 * `as const` keeps the values as the literals 'expense' and 'income', so they fit the type of the
 * `kind` state.
 */
const KINDS = [
  { value: 'expense', label: 'المصروف' },
  { value: 'income', label: 'الدخل' },
] as const

/**
 * Holds the state that the parts of the page share. The new-category field, the lines, the rename
 * field and the picture sheet all save through the one `act`, so a refusal from any of them
 * appears in the same note.
 */
export function CategoriesScreen() {
  const { c } = useTheme()
  const books = usePersonalBooks()
  const [kind, setKind] = useState<PfCategoryKind>('expense')
  const [error, setError] = useState<string>()
  const [message, say] = useState<string>()
  // Holds a single id, so at most one line at a time is swapped for its rename field.
  const [renamed, setRenamed] = useState<string>()
  // Set while the picture sheet is open, and undefined once it closes.
  const [pictured, setPictured] = useState<PersonalCategory>()
  if (!books) return <StatePage title={TITLE} />

  // A failing change does not reject: the error becomes text on the page and the result is false.
  // Callers must therefore look at the result rather than catch, for example before they close a
  // field.
  const act: Act = async (change) => {
    // Cleared before the attempt, so that an old refusal does not stay beside a change that
    // worked.
    setError(undefined)
    try {
      await change()
      return true
    } catch (failure) {
      setError(refusalText(failure))
      return false
    }
  }
  // Lists only the chosen kind, each category with its uses.
  const listed = listedCategories(books.pfCategories, books.pfTxns, kind)
  return (
    <SpacePage title={TITLE} over={message && <UndoBar message={message} onDismiss={() => say(undefined)} />}>
      <Segmented options={KINDS} value={kind} onChange={setKind} />
      <NewCategory kind={kind} act={act} onAdded={() => say('أُضيف التصنيف')} />
      <RefusalNote text={error} />
      <Muted size={12}>اضغط صورة أي تصنيف لتغييرها.</Muted>
      <Card style={styles.list}>
        {listed.length === 0 && <Muted style={styles.none}>لا تصنيفات بعد.</Muted>}
        {listed.map(({ category, uses }, at) => (
          <View key={category.id} style={at > 0 && [styles.ruled, { borderColor: c.ruleSoft }]}>
            {category.id === renamed ? (
              <CategoryRename category={category} act={act} onClose={() => setRenamed(undefined)} />
            ) : (
              <CategoryLine
                category={category}
                uses={uses}
                act={act}
                say={say}
                onRename={() => setRenamed(category.id)}
                onPicture={() => {
                  // The sheet's title would lie under the bar.
                  say(undefined)
                  setPictured(category)
                }}
              />
            )}
          </View>
        ))}
      </Card>
      <PictureSheet category={pictured} act={act} onClose={() => setPictured(undefined)} />
    </SpacePage>
  )
}

type PictureSheetProps = { category: PersonalCategory | undefined; act: Act; onClose: () => void }

/**
 * On closing, `category` turns undefined while `last` still holds the category, so the sheet is
 * told to hide but goes on drawing its title and icon.
 */
function PictureSheet({ category, act, onClose }: PictureSheetProps) {
  // It keeps its words while it goes down.
  const [last, setLast] = useState(category)
  // Setting state while rendering makes React render this component again at once. The comparison
  // ends that: on the second pass `last` equals `category`.
  if (category && category !== last) setLast(category)
  // Nothing has been picked since the page opened, so there is no sheet to draw yet.
  if (!last) return null
  const { id, name, kind, icon } = last
  return (
    <IconSheet
      visible={category !== undefined}
      title={`صورة «${name}»`}
      value={icon}
      fallback={categoryIcon({ id, name, kind })}
      onPick={(picked) => {
        // The sheet closes without waiting for the save. If the save is refused, the text appears
        // in the note on the page behind it.
        onClose()
        // A pick of nothing is sent as an explicit null. The promise can go unawaited, because
        // `act` turns a failed save into false.
        void act(() => savePfCategory({ id, name, kind, icon: picked ?? null }))
      }}
      onClose={onClose}
    />
  )
}

const styles = StyleSheet.create({
  list: { padding: 0, overflow: 'hidden' },
  none: { padding: 16 },
  ruled: { borderTopWidth: StyleSheet.hairlineWidth },
})
