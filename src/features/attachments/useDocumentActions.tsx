/** What can be done with one attached document, wherever it is listed. */
import { useRef, useState } from 'react'

import {
  deleteDocument,
  heldHere,
  openDocument,
  retryDocument,
  shareDocument,
} from '@/books/attachments/openDocument'
import { flushPendingDocuments } from '@/books/attachments/uploadPass'
import { canDeleteDocument } from '@/core/attachments/references'
import type { Attachment } from '@/core/records/attachment'
import type { RecordId } from '@/core/records/record'
import { showAlert } from '@/platform/device/alerts'
import { discardFile } from '@/platform/device/files'
import { isDemo } from '@/store/demo/demoMode'
import { useActingUid, useCapabilities } from '@/store/team/capabilities'
import { useAfterSheet } from '@/ui/sheets/ActionSheet'
import { DEMO_NOTICE, failureNotice } from './attachNotice'
import { DocumentSheet } from './DocumentSheet'
import { ImageViewer, type ViewedImage } from './ImageViewer'
import { sendLinks } from './sendLinks'
import type { SetNotice } from './useAttach'

/** `overlays` are placed once in the screen. Its one notice tells what went wrong. */
export function useDocumentActions(setNotice: SetNotice) {
  const can = useCapabilities()
  const uid = useActingUid()
  const afterSheet = useAfterSheet()
  // The id of the document being opened, for the spinner in its row.
  const [opening, setOpening] = useState<RecordId>()
  // Guards against a second tap before the state above has been rendered. It covers the whole
  // list: one document opens at a time.
  const isOpening = useRef(false)
  const [view, setView] = useState<ViewedImage>()
  // The document as it was when its menu was opened.
  const [sheet, setSheet] = useState<Attachment>()

  // Turns a rejection into a notice, so the promise it gives can be left unawaited.
  const attempt = (action: () => Promise<unknown>) =>
    action().catch((error: unknown) => setNotice(failureNotice(error)))

  const open = async (document: Attachment) => {
    if (isOpening.current) return
    if (isDemo()) return setNotice(DEMO_NOTICE)
    isOpening.current = true
    setOpening(document.id)
    await attempt(async () => {
      const opened = await openDocument(document)
      // Only images are shown by the viewer here; for anything else this hook has no further step.
      if (opened.shown === 'image') setView({ document, file: opened.file })
    })
    // Reached after a failure as well, because `attempt` has caught it. Otherwise nothing could be
    // opened again.
    isOpening.current = false
    setOpening(undefined)
  }

  const share = (document: Attachment) => {
    if (isDemo()) setNotice(DEMO_NOTICE)
    else void attempt(() => shareDocument(document))
  }

  // A failed document is retried by itself. Any other state starts a pass over all that are
  // pending.
  const upload = (document: Attachment) =>
    attempt(() => (document.status === 'failed' ? retryDocument(document) : flushPendingDocuments()))

  const mayDelete = (document: Attachment) => canDeleteDocument(document, can, uid)

  // The viewer's file is discarded here, so closing must go through this function and not through
  // `setView` alone.
  const closeView = () => {
    if (view) discardFile(view.file)
    setView(undefined)
  }

  const closeSheet = () => setSheet(undefined)

  /** `after` runs whatever the answer, and before anything is deleted. */
  const confirmRemove = (document: Attachment, after: () => void) =>
    showAlert({
      title: 'حذف هذا المرفق؟',
      message:
        document.refs.length > 1
          ? 'يُحذف من هذا السجل ومن كل سجل آخر أُرفق به، على كل الأجهزة.'
          : 'يُحذف من هذا السجل على كل الأجهزة. السجل نفسه لا يتغيّر.',
      buttons: [
        { text: 'إلغاء', style: 'cancel', onPress: after },
        {
          text: 'نعم، احذف',
          style: 'destructive',
          onPress() {
            // Closes the sheet or the viewer that asked. It does not wait for the deletion, whose
            // failure shows up later as a notice.
            after()
            void attempt(() => deleteDocument(document))
          },
        },
      ],
      onDismiss: after,
    })

  /** For a choice in the sheet, which closes first. */
  const then = (action: (document: Attachment) => unknown) => () => {
    // Kept before closing, which clears the state. The action then runs on this document after the
    // sheet has gone.
    const document = sheet
    closeSheet()
    if (document) afterSheet(() => void action(document))
  }

  // Upload is offered only for a document that is not ready and whose file is held on this device.
  // Deleting asks first and leaves the sheet or viewer open behind the question, as
  // `confirmRemove` closes it with the answer.
  const overlays = (
    <>
      <DocumentSheet
        document={sheet}
        onClose={closeSheet}
        onOpen={then(open)}
        onShare={then(share)}
        onShareLink={then((document) => attempt(() => sendLinks([document])))}
        onUpload={sheet && sheet.status !== 'ready' && heldHere(sheet.id) ? then(upload) : undefined}
        onDelete={sheet && mayDelete(sheet) ? () => confirmRemove(sheet, closeSheet) : undefined}
      />
      <ImageViewer
        view={view}
        onClose={closeView}
        onShare={share}
        onDelete={
          view && mayDelete(view.document) ? (document) => confirmRemove(document, closeView) : undefined
        }
      />
    </>
  )
  // `menu` is the plain setter: calling it with a document opens the sheet for it.
  return { open, opening, menu: setSheet, share, mayDelete, confirmRemove, overlays }
}
