/** Every attachment of the business, whatever it belongs to. */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { ATTACHMENT_NOUN, formatBytes } from '@/core/attachments/fileTypes'
import type { Attachment } from '@/core/records/attachment'
import { NO_ROWS } from '@/core/records/lists'
import { counted } from '@/core/values/counted'
import { AddSheet } from '@/features/attachments/AddSheet'
import { useAttach } from '@/features/attachments/useAttach'
import { useDocumentActions } from '@/features/attachments/useDocumentActions'
import { WorkingLine } from '@/features/attachments/WorkingLine'
import { IconButton } from '@/ui/controls/IconButton'
import { Segmented } from '@/ui/controls/Segmented'
import { SearchField } from '@/ui/forms/SearchField'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { LineIcon } from '@/ui/icons/LineIcon'
import { type Notice, NoticeRow } from '@/ui/notices/NoticeRow'
import { EmptyState } from '@/ui/page/EmptyState'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { Picker } from '@/ui/pickers/Picker'
import { RecordList } from '@/ui/rows/RecordList'
import { SelectionBar } from '@/ui/rows/SelectionBar'
import { useSelection } from '@/ui/rows/useSelection'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { LibraryRow } from './LibraryRow'
import { DATE_OPTIONS, KIND_OPTIONS } from './libraryFilters'
import { UsageCard } from './UsageCard'
import { useChosenDocuments } from './useChosenDocuments'
import { useLibrary } from './useLibrary'
import { useUsage } from './useUsage'

/**
 * Kept outside the component so that its identity is stable between renders. The list and the
 * selection bar both identify a document through it.
 */
const keyOf = ({ id }: Attachment) => id

export function Library() {
  // The full list and the filtered one serve different ends: documents feeds the subtitle, the
  // usage and hasAny, while shown feeds the rows and the selection. Both may be undefined, hence
  // the NO_ROWS fallbacks. Each control passes ask just the field that it changes.
  const { documents, shown, question, ask } = useLibrary()
  // One notice is shared by adding, by the actions on a single document and by those on the chosen
  // ones. A later message replaces the earlier one in the list's head.
  const [notice, setNotice] = useState<Notice>()
  // There are two ways in: the header opens the sheet, whose choice goes to choose, and the empty
  // state calls launch with the camera directly.
  const { isBusy, isSheetOpen, openSheet, closeSheet, choose, launch } = useAttach(NO_ROWS, setNotice)
  // What this hook draws comes back as overlays and has to be rendered below. Its share and
  // mayDelete are passed on, so the chosen documents go through the same functions as a single
  // one.
  const { open, opening, menu, share, mayDelete, overlays } = useDocumentActions(setNotice)
  const selection = useSelection()
  // Taken from the filtered list: with five ticked and two of them filtered out, three are left
  // for the label, the sharing and the deleting.
  const chosen = (shown ?? NO_ROWS).filter(({ id }) => selection.has(id))
  const chosenActions = useChosenDocuments({
    ...{ chosen, share, mayDelete, setNotice },
    stopSelecting: selection.clear,
  })
  // Waiting and failed documents are left out. The usage hook gets the number of stored ones,
  // which changes when an upload finishes or a stored document is deleted.
  const ready = (documents ?? NO_ROWS).filter(({ status }) => status === 'ready')
  const usage = useUsage(ready.length)
  // Asks about the full list, so a search that matches nothing keeps its field and filters on
  // screen and can be undone. It also picks between the two empty states.
  const hasAny = Boolean(documents?.length)

  // A long press has two meanings: it starts selecting with that row, or opens the row's menu when
  // selecting is already on. The header's buttons give way while selecting, and the delete action
  // appears in the bar only if canDelete allows it.
  return (
    <Screen>
      <PageHeader
        back
        title="المرفقات"
        subtitle={subtitleOf(documents)}
        action={
          !selection.active && (
            <HeaderButtons onSelect={hasAny ? selection.enter : undefined} onAdd={openSheet} />
          )
        }
      />
      {hasAny && (
        <>
          <View style={styles.search}>
            <SearchField
              placeholder="ابحث باسم الملف أو الزبون أو المورّد"
              aria-label="بحث"
              value={question.text}
              onChangeText={(text) => ask({ text })}
            />
          </View>
          <Segmented options={KIND_OPTIONS} value={question.kind} onChange={(kind) => ask({ kind })} />
        </>
      )}
      <RecordList
        rows={shown}
        keyOf={keyOf}
        question={`${question.text} ${question.kind} ${question.date}`}
        selection={selection}
        head={
          <View style={styles.head}>
            <UsageCard usage={usage} />
            {hasAny && (
              <Picker
                label="التاريخ"
                options={DATE_OPTIONS}
                value={question.date}
                onChange={(date) => ask({ date })}
                flow={false}
              />
            )}
            <NoticeRow notice={notice} onDismiss={() => setNotice(undefined)} />
            {isBusy && <WorkingLine />}
          </View>
        }
        empty={
          hasAny ? (
            <EmptyState
              icon="zoom"
              title="لا مرفقات بهذا البحث"
              body="جرّب كلمة أخرى، أو نوعًا أو تاريخًا آخر."
            />
          ) : (
            <EmptyState
              icon="folder"
              title="لا مرفقات بعد"
              body="ما ترفقه بأي سجل تجده هنا."
              action="تصوير ورقة"
              onAction={() => launch('camera')}
            />
          )
        }
      >
        {(document) => (
          <LibraryRow
            document={document}
            isSelecting={selection.active}
            isChosen={selection.has(document.id)}
            isOpening={opening === document.id}
            onPress={() => selection.press(document.id, () => void open(document))}
            onLongPress={() => (selection.active ? menu(document) : selection.start(document.id))}
            onMenu={() => menu(document)}
          />
        )}
      </RecordList>
      <SelectionBar
        // What the filters hide is neither counted nor touched.
        selection={{ ...selection, ids: new Set(chosen.map(keyOf)) }}
        shown={(shown ?? NO_ROWS).map(keyOf)}
        label={chosen.length > 0 ? counted(chosen.length, ATTACHMENT_NOUN) : 'اختر المرفقات'}
        actions={[
          { key: 'share', label: 'مشاركة', icon: 'export', onPress: chosenActions.shareChosen },
          ...(chosenActions.canDelete ? [deletion(chosenActions.askDeleteChosen)] : []),
        ]}
      />
      <AddSheet visible={isSheetOpen} onClose={closeSheet} onChoose={choose} />
      {chosenActions.shareSheet}
      {overlays}
    </Screen>
  )
}

/**
 * The const assertion keeps the key and the icon as literal types; without it they would widen to
 * plain strings.
 */
const deletion = (onPress: () => void) =>
  ({ key: 'delete', label: 'حذف', icon: 'trash-bin-trash', danger: true, onPress }) as const

/**
 * Describes the whole library, whatever the filters show. Undefined gives no subtitle at all, so a
 * list that is not there yet is not announced as empty.
 */
function subtitleOf(documents: readonly Attachment[] | undefined): string | undefined {
  if (!documents) return undefined
  if (documents.length === 0) return 'صور الفواتير والإيصالات والملفات'
  // Waiting and failed files count as well: sizes of 100, 200 and 300 give 600, which is formatted
  // once after summing and so is not rounded file by file.
  const size = documents.reduce((sum, document) => sum + document.size, 0)
  return `${counted(documents.length, ATTACHMENT_NOUN)} · ${formatBytes(size)}`
}

/**
 * With no documents the caller leaves onSelect out, and the button for selecting goes with it;
 * adding stays.
 */
function HeaderButtons({ onSelect, onAdd }: { onSelect?: () => void; onAdd: () => void }) {
  const { c } = useTheme()
  return (
    <View style={styles.buttons}>
      {onSelect && (
        <IconButton label="تحديد" onPress={onSelect}>
          <FlatIcon name="checklist-minimalistic" size={20} color={c.inkSoft} />
        </IconButton>
      )}
      <IconButton label="إضافة مرفق" onPress={onAdd}>
        <LineIcon name="plus" size={20} color={c.inkSoft} />
      </IconButton>
    </View>
  )
}

/**
 * The search field and the list's head share the same side padding, which keeps their edges in
 * line.
 */
const styles = StyleSheet.create({
  search: { paddingHorizontal: 16 },
  head: { gap: 12, paddingHorizontal: 16, paddingBottom: 12 },
  buttons: { flexDirection: 'row', gap: 10 },
})
