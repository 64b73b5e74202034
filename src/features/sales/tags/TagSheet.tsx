/*
 * Shows the sheet that tags the chosen documents, with a row for each existing tag and, for those
 * who manage settings, presets and a field for a new one. The tags come from the settings, while
 * useTagging supplies the documents, the counts and the typed name, and does the writing. A tap on
 * a row goes to toggle; a preset and the field both end in create. The parent owns the selection,
 * so the sheet closes when onClose leads it to pass an empty list.
 */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'

import type { RecordId } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { cleanTagName, saleTagsOf, TAG_NAME_MAX } from '@/core/sales/saleTags'
import { counted, NOUNS } from '@/core/values/counted'
import { useCapabilities } from '@/store/team/capabilities'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { Input } from '@/ui/forms/Input'
import { TextLink } from '@/ui/forms/TextLink'
import { IconTile } from '@/ui/icons/IconTile'
import { CardSheet } from '@/ui/sheets/CardSheet'
import { SheetScrollView } from '@/ui/sheets/SheetScrollView'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TagChoice } from './TagChoice'
import { TagPresets } from './TagPresets'
import { useTagging } from './useTagging'

type TagSheetProps = {
  /** It is open for as long as there are any. */
  invoiceIds: readonly RecordId[]
  onClose: () => void
}

const TITLE = 'الوسوم'
const NEW_TAG = 'وسم جديد'

/** Puts tags on one document or on many. Who manages the settings makes new ones on the spot. */
export function TagSheet({ invoiceIds, onClose }: TagSheetProps) {
  const { manageSettings } = useCapabilities()
  const tags = saleTagsOf({ saleTags: useSetting('saleTags') })
  const { documents, carriersOf, typedName, setTypedName, toggle, create } = useTagging(invoiceIds)

  // The sheet is asked to close before the settings page is pushed, so that it does not stay open
  // over the new page.
  const manage = () => {
    onClose()
    router.push('/settings/sale-tags')
  }

  // The row counts use documents.length rather than invoiceIds.length, so an id without a loaded
  // document does not keep a tag from showing as ticked for all. The button is disabled while
  // cleanTagName leaves nothing of the text; the keyboard's submit key has no such check here and
  // relies on the one in create.
  return (
    <CardSheet
      hasOwnList
      visible={invoiceIds.length > 0}
      // Tags are put on at once, and the name of a new one waits here.
      isTyped={false}
      onClose={onClose}
      label={TITLE}
      style={styles.sheet}
    >
      <View style={styles.line}>
        <IconTile name="tag-price" size={40} />
        <View style={styles.rest}>
          <Text role="heading" aria-level={2} bold size={17}>
            {TITLE}
          </Text>
          <Subject documents={documents} />
        </View>
        {manageSettings && <TextLink label="إدارة الوسوم" onPress={manage} />}
      </View>

      <SheetScrollView style={styles.choices}>
        {tags.map((tag) => (
          <TagChoice
            key={tag.id}
            tag={tag}
            carriers={carriersOf(tag.id)}
            documents={documents.length}
            onPress={() => toggle(tag.id)}
          />
        ))}
        {tags.length === 0 && (
          <Muted>
            {manageSettings
              ? 'لا وسوم بعد. ابدأ بواحد من هذه أو اكتب وسمك:'
              : 'لا وسوم بعد. يضيفها صاحب النشاط من «حسابي ← الوسوم».'}
          </Muted>
        )}
        {manageSettings && <TagPresets tags={tags} onAdd={create} />}
      </SheetScrollView>

      {manageSettings && (
        <View style={styles.line}>
          <Input
            flow={false}
            aria-label={NEW_TAG}
            placeholder={NEW_TAG}
            maxLength={TAG_NAME_MAX}
            returnKeyType="done"
            value={typedName}
            onChangeText={setTypedName}
            onSubmitEditing={() => create(typedName)}
            style={styles.rest}
          />
          <Button disabled={!cleanTagName(typedName)} onPress={() => create(typedName)}>
            أضف
          </Button>
        </View>
      )}
      {!manageSettings && tags.length > 0 && (
        <Muted size={12}>وسم جديد يضيفه صاحب النشاط من «حسابي ← الوسوم».</Muted>
      )}
    </CardSheet>
  )
}

/**
 * Names what is being tagged. Exactly one document is shown by its number; none or several are
 * shown as a count.
 */
function Subject({ documents }: { documents: readonly Pick<InvoiceRecord, 'number'>[] }) {
  const { c } = useTheme()
  const [only] = documents
  if (!only || documents.length > 1)
    return <Muted>{`على ${counted(documents.length, NOUNS.document)}`}</Muted>
  // A single document without a number still gets a line, worded as "this document", instead of a
  // bare "#".
  if (!only.number) return <Muted>على هذا المستند</Muted>
  return (
    <Muted>
      {'على '}
      <Num size={13} tone={c.muted}>
        #{only.number}
      </Num>
    </Muted>
  )
}

/**
 * The list of choices stops at 320 high and scrolls from there, so the heading and the field for a
 * new name stay in view however many tags there are.
 */
const styles = StyleSheet.create({
  sheet: { paddingBottom: 16 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  rest: { flex: 1 },
  choices: { maxHeight: 320, marginVertical: 12 },
})
