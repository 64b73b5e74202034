/** Adding attachments, the same way everywhere: a sheet asks from where, the picker opens, the files are attached. */
import { useEffectEvent, useRef, useState } from 'react'

import { attachFiles } from '@/books/attachments/attachFiles'
import { ACCEPT } from '@/core/attachments/fileTypes'
import type { RecordRef } from '@/core/records/attachment'
import { type DeviceFile, pickFiles } from '@/platform/device/files'
import { CAMERA_REFUSED, choosePhotos, openAppSettings, takePhoto } from '@/platform/device/photos'
import { isDemo } from '@/store/demo/demoMode'
import type { Notice } from '@/ui/notices/NoticeRow'
import { useAfterSheet } from '@/ui/sheets/ActionSheet'
import { DEMO_NOTICE, failureNotice, noticeOf } from './attachNotice'

/**
 * Also the keys of `PICKERS`, so a new kind needs an entry there.
 */
export type AttachKind = 'camera' | 'photos' | 'file'

/**
 * Undefined takes the notice away.
 */
export type SetNotice = (notice: Notice | undefined) => void

/**
 * Handed to the photo library as its limit for one visit.
 */
const MOST_PHOTOS = 10

/**
 * `name` is put into the message when the picker cannot be opened. Each `pick` is wrapped, so
 * nothing opens before it is called.
 */
const PICKERS = {
  camera: { pick: () => takePhoto(), name: 'الكاميرا' },
  photos: { pick: () => choosePhotos({ most: MOST_PHOTOS }), name: 'الصور' },
  file: { pick: () => pickFiles(ACCEPT), name: 'الملفات' },
}

/**
 * Where `openAppSettings` does not exist, the notice stands without a button.
 */
const CAMERA_NOTICE: Notice = {
  tone: 'warn',
  lines: ['الكاميرا غير مسموحة لسابرل. اسمح بها من إعدادات الهاتف، أو اختر صورة من الصور.'],
  action: openAppSettings && { label: 'فتح الإعدادات', onPress: openAppSettings },
}

/** What is added carries `refs` as they are when it is picked. Their results go to the screen's one notice. */
export function useAttach(refs: readonly RecordRef[], setNotice: SetNotice) {
  const [isBusy, setBusy] = useState(false)
  const [isSheetOpen, setSheetOpen] = useState(false)
  // A ref beside the state, because it changes at once, while `isBusy` shows its new value only
  // after a render.
  const isRunning = useRef(false)
  const afterSheet = useAfterSheet()

  // The order matters: a running attachment turns the call away before the old notice is cleared,
  // so the notice on screen stays.
  const launch = useEffectEvent(async (kind: AttachKind) => {
    if (isRunning.current) return
    if (isDemo()) return setNotice(DEMO_NOTICE)
    setNotice(undefined)
    // Gives an empty list for a refusal or a failure too, having set the notice itself, so nothing
    // is left to do here then.
    const picked = await pickFrom(kind, setNotice)
    if (picked.length > 0) await attach(picked, kind)
  })

  // The camera is recorded as the source of its photos; the photo library and the file picker both
  // count as "upload".
  const attach = useEffectEvent(async (picked: readonly DeviceFile[], kind: AttachKind) => {
    isRunning.current = true
    setBusy(true)
    try {
      setNotice(noticeOf(await attachFiles(picked, refs, kind === 'camera' ? 'camera' : 'upload')))
    } catch (error) {
      setNotice(failureNotice(error))
    } finally {
      // In `finally`, or a single failure would block all later attempts and leave the screen
      // busy.
      isRunning.current = false
      setBusy(false)
    }
  })

  return {
    isBusy,
    isSheetOpen,
    // The demo is told before the sheet opens, and `launch` checks again because it can be called
    // directly.
    openSheet: () => (isDemo() ? setNotice(DEMO_NOTICE) : setSheetOpen(true)),
    closeSheet: () => setSheetOpen(false),
    // The picker waits until the sheet has gone.
    choose(kind: AttachKind) {
      setSheetOpen(false)
      afterSheet(() => void launch(kind))
    },
    // Starts a picker without the sheet.
    launch: (kind: AttachKind) => void launch(kind),
  }
}

async function pickFrom(kind: AttachKind, setNotice: SetNotice): Promise<readonly DeviceFile[]> {
  const { pick, name } = PICKERS[kind]
  try {
    // Awaited inside the `try`, since a promise returned as it is would reject outside it.
    const picked = await pick()
    if (picked !== CAMERA_REFUSED) return picked
    setNotice(CAMERA_NOTICE)
  } catch {
    setNotice({ tone: 'debt', lines: [`تعذّر فتح ${name}. حاول مجددًا.`] })
  }
  return []
}
