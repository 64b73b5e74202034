/** What can be done with several documents at once. */
import { useState } from 'react'

import { deleteDocument, shareDocument } from '@/books/attachments/openDocument'
import { ATTACHMENT_NOUN } from '@/core/attachments/fileTypes'
import type { Attachment } from '@/core/records/attachment'
import { counted } from '@/core/values/counted'
import { failureNotice } from '@/features/attachments/attachNotice'
import { sendLinks } from '@/features/attachments/sendLinks'
import type { SetNotice } from '@/features/attachments/useAttach'
import { showAlert } from '@/platform/device/alerts'
import { publicOriginIfSet } from '@/store/service'
import { ActionRow, ActionSheet, useAfterSheet } from '@/ui/sheets/ActionSheet'

/**
 * What the hook needs from the screen, which owns the selection and the single notice.
 */
type Chosen = {
  /** Those that the filters show. */
  readonly chosen: readonly Attachment[]
  /**
   * Used when exactly one document is chosen.
   */
  readonly share: (document: Attachment) => void
  /**
   * Asked for each chosen document; those that it turns down are left out of the deletion.
   */
  readonly mayDelete: (document: Attachment) => boolean
  readonly stopSelecting: () => void
  readonly setNotice: SetNotice
}

const phrase = (count: number) => counted(count, ATTACHMENT_NOUN)

/** One after another, past those that fail. Gives how many did. */
async function failuresOf(
  documents: readonly Attachment[],
  action: (document: Attachment) => Promise<unknown>,
): Promise<number> {
  let failures = 0
  // Each action is awaited before the next begins, so two share windows are never asked for at
  // once. A rejection is counted and the loop goes on.
  for (const document of documents) {
    await action(document).catch(() => {
      failures++
    })
  }
  return failures
}

export function useChosenDocuments({ chosen, share, mayDelete, stopSelecting, setNotice }: Chosen) {
  const [isAsking, setAsking] = useState(false)
  const afterSheet = useAfterSheet()
  // Worked out anew on each render, so it follows the filters and the selection.
  const deletable = chosen.filter(mayDelete)

  const tell = (failed: string, failures: number) => {
    // Silent when nothing failed; success gets no notice here.
    if (failures > 0) setNotice({ tone: 'debt', lines: [`${failed} ${phrase(failures)}. حاول مجددًا.`] })
  }

  const shareEach = async () => tell('تعذّرت مشاركة', await failuresOf(chosen, shareDocument))

  const shareLinks = async () => {
    // Only these can have a link. If none is ready, the user is told to share them as files
    // instead.
    const ready = chosen.filter(({ status }) => status === 'ready')
    if (ready.length === 0) {
      const line = 'لم يُرفع أي منها بعد، فلا روابط لها. شاركها كملفات.'
      return setNotice({ tone: 'warn', lines: [line] })
    }
    try {
      const areSent = await sendLinks(ready)
      // `sendLinks` gives false when the user backs out, and then there is nothing to explain.
      // Otherwise, with three chosen and two ready, he learns that some were left out.
      if (areSent && ready.length < chosen.length) {
        setNotice({ tone: 'warn', lines: ['بعض المرفقات لم تُرفع بعد، فلم تُرسل روابطها.'] })
      }
    } catch (error) {
      setNotice(failureNotice(error))
    }
  }

  const shareChosen = () => {
    // A single document skips the sheet and goes straight to `share`. Several lead to the choice
    // between links and files, if links can be made at all.
    const [only, ...others] = chosen
    if (only && others.length === 0) share(only)
    else if (publicOriginIfSet() !== '') setAsking(true)
    // A phone build that names no address has no links to give out.
    else void shareEach()
  }

  const deleteChosen = async () => {
    // Selecting ends only after the last deletion has settled, and whether or not some failed. The
    // failures are told last.
    const failures = await failuresOf(deletable, deleteDocument)
    stopSelecting()
    tell('تعذّر حذف', failures)
  }

  const askDeleteChosen = () => {
    if (deletable.length === 0) return
    // With five chosen of which three may be deleted, the title asks about three and the message
    // says that the other two stay.
    const others = chosen.length - deletable.length
    const kept = others > 0 ? `يُحذف ما أرفقته أنت فقط؛ ${phrase(others)} أرفقه غيرك يبقى. ` : ''
    showAlert({
      title: `حذف ${phrase(deletable.length)}؟`,
      message: `${kept}تُحذف من سجلاتها على كل الأجهزة، والسجلات نفسها لا تتغيّر.`,
      buttons: [
        { text: 'إلغاء', style: 'cancel' },
        { text: 'نعم، احذف', style: 'destructive', onPress: () => void deleteChosen() },
      ],
    })
  }

  // Closes the sheet first and hands the action to `afterSheet`, since the action may open a
  // window or an alert of its own.
  const then = (action: () => Promise<void>) => () => {
    setAsking(false)
    afterSheet(() => void action())
  }

  const shareSheet = (
    <ActionSheet
      visible={isAsking}
      onClose={() => setAsking(false)}
      title={`مشاركة ${phrase(chosen.length)}`}
      line="الملفات نفسها واحدًا تلو الآخر، أو روابطها في رسالة واحدة."
    >
      <ActionRow
        icon="link-round"
        title="روابط في رسالة واحدة"
        hint="يفتحها أي شخص خلال سبعة أيام، دون حساب."
        onPress={then(shareLinks)}
      />
      <ActionRow
        divided
        icon="export"
        title="الملفات واحدًا تلو الآخر"
        hint="تُفتح نافذة المشاركة لكل ملف."
        onPress={then(shareEach)}
      />
    </ActionSheet>
  )
  // The caller has to place `shareSheet` in its screen, or `shareChosen` has nowhere to ask.
  return { shareChosen, askDeleteChosen, canDelete: deletable.length > 0, shareSheet }
}
