/*
 * Lists the actions for one document in a sheet, under its name and its facts. The sheet holds no
 * state: the caller opens it by passing a document and hides it by passing undefined, and each row
 * calls back to the caller. Some rows depend on the document's status or on which callbacks are
 * given.
 */
import type { Attachment } from '@/core/records/attachment'
import { publicOriginIfSet } from '@/store/service'
import { useSetting } from '@/store/views/settings'
import { ActionRow, ActionSheet } from '@/ui/sheets/ActionSheet'
import { factsOf } from './documentWords'

type DocumentSheetProps = {
  document: Attachment | undefined
  onClose: () => void
  onOpen: () => void
  onShare: () => void
  onShareLink: () => void
  /** Absent where its file does not wait on this device. */
  onUpload?: () => void
  /**
   * Without this callback the delete row is left out, so the caller decides whether deleting is
   * offered.
   */
  onDelete?: () => void
}

/** What is known of one document, and what can be done with it. */
export function DocumentSheet(props: DocumentSheetProps) {
  const { document, onClose, onOpen, onShare, onShareLink, onUpload, onDelete } = props
  const dateFormat = useSetting('dateFormat')
  const isImage = document?.kind === 'image'
  // The content is rendered without a document too, hence the empty title. The link row needs a
  // stored document and a public origin. The upload row needs just its callback; a failed status
  // changes its title to a retry.
  return (
    <ActionSheet
      visible={Boolean(document)}
      onClose={onClose}
      title={document?.name ?? ''}
      line={document && factsOf(document, dateFormat)}
    >
      <ActionRow
        icon={isImage ? 'gallery' : 'document-text'}
        title="فتح"
        hint={isImage ? 'عرض الصورة بحجمها' : 'معاينة الملف، أو فتحه في تطبيق آخر'}
        onPress={onOpen}
      />
      <ActionRow
        divided
        icon="export"
        title="مشاركة"
        hint="الملف نفسه، إلى واتساب أو البريد أو الملفات"
        onPress={onShare}
      />
      {document?.status === 'ready' && publicOriginIfSet() !== '' && (
        <ActionRow
          divided
          icon="link-round"
          title="مشاركة الرابط"
          hint="يفتحه أي شخص خلال سبعة أيام، دون حساب."
          onPress={onShareLink}
        />
      )}
      {onUpload && (
        <ActionRow
          divided
          icon="cloud-check"
          title={document?.status === 'failed' ? 'إعادة المحاولة' : 'ارفعه الآن'}
          hint="الملف ما زال على هذا الجهاز."
          onPress={onUpload}
        />
      )}
      {onDelete && <ActionRow divided danger icon="trash-bin-trash" title="حذف" onPress={onDelete} />}
    </ActionSheet>
  )
}
