/*
 * Keeps the state of one paper's pad and carries out what its views ask for. A photo comes in
 * through `pick`, waits as `pending` while `setCrop` adjusts it, and leaves through `keep`, which
 * stores it, or `drop`, which discards it. `guess` searches the stored picture again for its blank
 * part. These searches and saves run through `attempt`, which sets the phase and the notice;
 * `change` and `removePicture` go past it.
 */
import { useState } from 'react'

import { savePad, savePadPicture } from '@/books/settings/savePad'
import { assetErrorMessage } from '@/core/attachments/assetErrors'
import type { PaperPad, SheetPaper } from '@/core/settings/documentDesign'
import type { Insets } from '@/core/settings/frame'
import { guessSafeArea } from '@/core/settings/padPhoto/blankArea'
import { cropToPage, findPaper } from '@/core/settings/padPhoto/sheetPage'
import type { RgbaImage } from '@/core/settings/stampInk'
import { LedgerRefusal } from '@/core/values/refusal'
import { PAPER_MM, SHEET_MARGIN_MM } from '@/features/print/page/paper'
import { discardFile } from '@/platform/device/files'
import { CAMERA_REFUSED, choosePhotos, takePhoto } from '@/platform/device/photos'
import { getCapabilities } from '@/store/team/capabilities'
import { useRecordImage } from '@/store/views/recordImages'
import { useSetting } from '@/store/views/settings'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import type { Notice } from '@/ui/notices/NoticeRow'
import { alertRefusal } from '@/ui/notices/refusals'
import { bakePadPhoto, lookSize, openPadPhoto, PadError, type PadPhoto, padPixels } from './padPicture'

/** A photo that is not kept yet, and the part of it that shows the sheet. */
export type PendingPhoto = { readonly photo: PadPhoto; readonly crop: Insets; readonly found: boolean }

type Phase = 'camera' | 'photos' | 'saving' | 'guessing'

const PICKERS = { camera: () => takePhoto(), photos: () => choosePhotos() }

/**
 * Nothing cut off: the frame starts at the photo's own edges when no sheet was found.
 */
const WHOLE: Insets = { top: 0, right: 0, bottom: 0, left: 0 }

const FOUND = 'حدّدنا منطقة الطباعة من صورة ورقتك. اسحب أي حافة لتعديلها، ثم اطبع صفحة اختبار.'
const NOT_FOUND = 'لا توجد مساحة فارغة واضحة في الصورة. اسحب الحواف إلى حدود المساحة الفارغة.'

const noticeOf = (safe: Insets | undefined): Notice =>
  safe ? { tone: 'paid', lines: [FOUND] } : { tone: 'warn', lines: [NOT_FOUND] }

/** A new pad keeps the plain margins until its blank part is known. */
const firstPad = (paper: SheetPaper) => {
  const { v, h } = SHEET_MARGIN_MM[paper]
  return { enabled: false, safe: { top: v, right: h, bottom: v, left: h } }
}

const safeAreaOf = (page: RgbaImage, paper: SheetPaper) =>
  guessSafeArea(page, PAPER_MM[paper], SHEET_MARGIN_MM[paper])

/** The pad of one paper: its photo on the way in, and every change that is made to it. */
export function usePad(paper: SheetPaper) {
  const stored = useSetting('stationery')?.[paper]
  const [changing, setChanging] = useState<PaperPad>()
  // Later spreads win: plain margins, then what is stored, then the edit being saved. The merge is
  // shallow, so a change to `safe` or `offset` must bring the whole object, not one side of it.
  const settings = { ...firstPad(paper), ...stored, ...changing }
  const image = useRecordImage(stored?.imageAssetId)
  const [pending, setPending] = useState<PendingPhoto>()
  const [phase, setPhase] = useState<Phase>()
  const [notice, setNotice] = useState<Notice>()
  const { run } = useOneAtATime()

  const attempt = (during: Phase, work: () => Promise<unknown>, sentence: (error: unknown) => string) =>
    run(async () => {
      setPhase(during)
      // Cleared before the work starts, so a notice that the work itself sets is still there at
      // the end.
      setNotice(undefined)
      // Caught here so that the next line runs after a failure too; otherwise the phase would stay
      // set and the buttons disabled.
      await work().catch((error: unknown) => setNotice({ tone: 'debt', lines: [sentence(error)] }))
      setPhase(undefined)
    })

  /** The photo that is given up for another one, or for none. */
  const drop = () => {
    if (pending) discardFile(pending.photo.file)
    setPending(undefined)
  }

  const pick = (source: keyof typeof PICKERS) =>
    attempt(
      source,
      async () => {
        const picked = await PICKERS[source]()
        if (picked === CAMERA_REFUSED) {
          throw new PadError('لم يُسمح باستخدام الكاميرا. اسمح بها من إعدادات الهاتف، أو اختر صورة من الصور.')
        }
        const [file] = picked
        // No file chosen ends the attempt without a notice and leaves everything as it was.
        if (!file) return
        const photo = await openPadPhoto(file)
        const crop = findPaper(photo.small)
        // Only now, with the new photo opened and searched, is an earlier one given up. A failure
        // above leaves it in place.
        drop()
        setPending({ photo, crop: crop ?? WHOLE, found: crop !== undefined })
      },
      sentenceOf,
    )

  const keep = () =>
    attempt(
      'saving',
      async () => {
        if (!pending || !getCapabilities().manageSettings) return
        const { photo, crop } = pending
        const size = PAPER_MM[paper]
        const picture = await bakePadPhoto(photo, crop, size)
        // Searches the small copy under the same crop and paper proportions as the baked picture,
        // so the margins found fit what is stored.
        const safe = safeAreaOf(cropToPage(photo.small, crop, lookSize(size)), paper)
        // The aspect is the paper's, not the photo's: 210 by 297 gives about 0.707. When no blank
        // part was found, `safe` is left out rather than passed as undefined.
        const changes = { imageAspect: size.w / size.h, ...(safe && { safe }) }
        await savePadPicture(paper, picture, changes, firstPad(paper))
        setNotice(noticeOf(safe))
        // Last, because baking reads the file and a failed save should leave the photo and its
        // crop for another try.
        drop()
      },
      sentenceOf,
    )

  const guess = () =>
    attempt(
      'guessing',
      async () => {
        if (!image || !getCapabilities().manageSettings) return
        // The stored picture is already cropped to the sheet, so it is searched as it is.
        const safe = safeAreaOf(await padPixels(image), paper)
        if (safe) await savePad(paper, { safe })
        setNotice(noticeOf(safe))
      },
      () => 'تعذّرت قراءة الصورة. صوّرها من جديد.',
    )

  /** Shown at once, and taken back where it can't be saved. */
  const change = async (changes: PaperPad) => {
    if (!getCapabilities().manageSettings) return
    setChanging(changes)
    await savePad(paper, changes, firstPad(paper)).catch((error: unknown) => alertRefusal(error))
    // Clears the overlay after success and refusal alike, but only if it is still this edit's. If
    // B follows while A is being saved, A's end finds B and leaves it alone.
    setChanging((current) => (current === changes ? undefined : current))
  }

  const removePicture = () => savePadPicture(paper, undefined)

  // Does nothing once the photo is gone, so a late drag can't bring it back.
  const setCrop = (crop: Insets) => setPending((current) => current && { ...current, crop })

  return {
    ...{ settings, image, pending, phase, notice, dismiss: () => setNotice(undefined) },
    ...{ pick, setCrop, drop, keep, guess, change, removePicture },
  }
}

export type Pad = ReturnType<typeof usePad>

function sentenceOf(error: unknown): string {
  // These two carry sentences meant for the user; other errors are put into words by
  // `assetErrorMessage`.
  return error instanceof PadError || error instanceof LedgerRefusal
    ? error.message
    : assetErrorMessage(error)
}
