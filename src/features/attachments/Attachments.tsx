/** The section of a record with the photos and files that belong to it. */
import { type ReactNode, useState } from 'react'
import { Pressable, ScrollView, StyleSheet, View } from 'react-native'

import { ATTACHMENT_NOUN } from '@/core/attachments/fileTypes'
import { canSeeDocument } from '@/core/attachments/references'
import type { Attachment, RecordRef } from '@/core/records/attachment'
import { NO_ROWS } from '@/core/records/lists'
import { counted } from '@/core/values/counted'
import { useCapabilities } from '@/store/team/capabilities'
import { useAttachments } from '@/store/views/attachments'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { LineIcon } from '@/ui/icons/LineIcon'
import { type Notice, NoticeRow } from '@/ui/notices/NoticeRow'
import { Panel } from '@/ui/panels/Panel'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { AddSheet } from './AddSheet'
import { DocumentTile, TILE } from './DocumentTile'
import { EmptyDrop } from './EmptyDrop'
import { useAttach } from './useAttach'
import { useDocumentActions } from './useDocumentActions'
import { WorkingLine } from './WorkingLine'

type AttachmentsProps = {
  recordRef: RecordRef
  /** New documents are tied to these too. Only those of `recordRef` are listed. */
  extraRefs?: readonly RecordRef[]
  /** "inline" stands inside a form or a sheet. */
  variant?: 'panel' | 'inline'
}

const TITLE = 'المرفقات'

/** Nothing for whoever may not see documents of such a record. */
export function Attachments(props: AttachmentsProps) {
  // For record A with extras B and C this gives [A, B, C], used both for the permission check and
  // for tying new documents. It is a new array on each render, which matters to any hook that
  // would take it as a dependency.
  const refs = [props.recordRef, ...(props.extraRefs ?? NO_ROWS)]
  // The check sits outside Section so that, without permission, its hooks for reading and
  // attaching do not run at all. An early return placed inside Section above those hooks would
  // change their number between renders, which React does not allow.
  return canSeeDocument({ refs }, useCapabilities()) ? <Section {...props} refs={refs} /> : null
}

type SectionProps = AttachmentsProps & { refs: readonly RecordRef[] }

/**
 * Joins the stored documents, the adding of new ones and the actions on existing ones. Both action
 * hooks report through `setNotice`, so one NoticeRow serves them and a later notice replaces an
 * earlier one. The content is built once and then framed as a panel or inline.
 */
function Section({ recordRef, refs, variant = 'panel' }: SectionProps) {
  const { c } = useTheme()
  const [notice, setNotice] = useState<Notice>()
  const documents = useAttachments(recordRef)
  // There are two ways in: the sheet answers with `choose`, while the empty area of a panel is
  // handed `launch` directly.
  const { isBusy, isSheetOpen, openSheet, closeSheet, choose, launch } = useAttach(refs, setNotice)
  // `opening` is compared with the id of each document to mark the tile concerned. `overlays` is
  // part of the shared content, so it is mounted in both variants.
  const { open, opening, menu, overlays } = useDocumentActions(setNotice)
  const count = documents?.length ?? 0
  // A list still loading counts as 0 and so has no phrase. The panel then falls back to its
  // general hint, and the inline head shows nothing after the title.
  const phrase = count > 0 ? counted(count, ATTACHMENT_NOUN) : undefined
  const isPanel = variant === 'panel'

  // The busy line stands outside Strip, so it also shows while the list is empty or loading. An
  // empty panel offers an area to pick from; the inline variant has only a sentence there, since
  // its head carries the add button.
  const content = (
    <>
      {isBusy && <WorkingLine />}
      <Strip
        documents={documents}
        empty={
          isPanel ? (
            <EmptyDrop busy={isBusy} onPick={launch} />
          ) : (
            <Muted>صوّر الورقة أو أرفق ملفًا، يبقى هنا مع السجل.</Muted>
          )
        }
      >
        {(document) => (
          <DocumentTile
            key={document.id}
            document={document}
            isOpening={opening === document.id}
            onOpen={open}
            onMenu={menu}
          />
        )}
      </Strip>
      <NoticeRow notice={notice} onDismiss={() => setNotice(undefined)} />
      <AddSheet visible={isSheetOpen} onClose={closeSheet} onChoose={choose} />
      {overlays}
    </>
  )

  if (isPanel) {
    return (
      <Panel
        title={TITLE}
        icon="paperclip"
        hint={phrase ?? 'صور الفواتير والإيصالات والملفات'}
        action={{ label: 'إضافة', kind: 'add', accessibilityLabel: 'إضافة مرفق', onPress: openSheet }}
      >
        <View style={[styles.body, { borderColor: c.ruleSoft }]}>{content}</View>
      </Panel>
    )
  }
  return (
    <View style={styles.inline}>
      <View style={styles.head}>
        <FlatIcon name="paperclip" size={16} color={c.inkSoft} />
        <Text bold size={13}>
          {TITLE}
        </Text>
        <Muted grow>{phrase && `· ${phrase}`}</Muted>
        <AddPill disabled={isBusy} onPress={openSheet} />
      </View>
      {content}
    </View>
  )
}

type StripProps = {
  documents: readonly Attachment[] | undefined
  empty: ReactNode
  /**
   * Passed straight to `map`, so the returned element has to carry its own key.
   */
  children: (document: Attachment) => ReactNode
}

function Strip({ documents, empty, children }: StripProps) {
  const { c } = useTheme()
  // Undefined means not loaded yet, as opposed to an empty list. Two blank boxes of tile size hold
  // the place, hidden from screen readers because they say nothing.
  if (!documents) {
    const box = [styles.box, { backgroundColor: c.paperAlt }]
    return (
      <View aria-hidden style={styles.tiles}>
        <View style={box} />
        <View style={box} />
      </View>
    )
  }
  if (documents.length === 0) return empty
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      contentContainerStyle={styles.tiles}
    >
      {documents.map(children)}
    </ScrollView>
  )
}

/**
 * The pressable part is at least TOUCH_TARGET high around a pill that may be only 30, so the
 * finger gets more room than the eye sees. While disabled it stays dimmed and takes no press.
 */
function AddPill({ disabled, onPress }: { disabled: boolean; onPress: () => void }) {
  const { c } = useTheme()
  return (
    <Pressable
      role="button"
      aria-label="إضافة مرفق"
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [styles.target, (pressed || disabled) && styles.dimmed]}
    >
      <View style={[styles.pill, { backgroundColor: c.accentSoft }]}>
        <LineIcon name="plus" size={13} stroke={3} color={c.accentFg} />
        <Text bold size={13} tone={c.accentFg}>
          إضافة
        </Text>
      </View>
    </Pressable>
  )
}

/**
 * `box` takes its size from TILE, so the placeholders follow a change to the tiles. The pill's
 * radius of 15 is half its minimum height of 30, which rounds its ends fully; change the two
 * together.
 */
const styles = StyleSheet.create({
  body: { gap: 12, padding: 14, borderTopWidth: StyleSheet.hairlineWidth },
  inline: { gap: 10 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  tiles: { flexDirection: 'row', gap: 10 },
  box: { width: TILE, height: TILE, borderRadius: 14 },
  target: { minHeight: TOUCH_TARGET, justifyContent: 'center' },
  dimmed: { opacity: 0.5 },
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    minHeight: 30,
    paddingHorizontal: 12,
    borderRadius: 15,
  },
})
