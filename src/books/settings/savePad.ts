/** The pre-printed pads of a business: the picture of a blank sheet, and how documents are laid out on it. */

import { saveSettings } from '@/books/frame/settings'
import { pinBusiness } from '@/books/frame/turns'
import type { PaperPad, SheetPaper } from '@/core/settings/documentDesign'
import { padPatch } from '@/core/settings/pads'
import { isoTime } from '@/core/values/days'
import { getData } from '@/store/state/snapshot'
import { forgetImage, rememberImage } from '@/store/views/recordImages'
import { deleteAsset, uploadAsset } from '@/store/webService/assets'
import { refuseWhileViewing } from '@/store/writes/viewAs'

/** A new pad begins as `first`, switched off. */
export async function savePad(paper: SheetPaper, changes: PaperPad, first?: PaperPad): Promise<void> {
  await saveSettings(padPatch(getData().settings ?? {}, paper, changes, { first, now: isoTime() }))
}

/** The old picture goes once the pad no longer names it. Without a new one, the pad is switched off. */
export async function savePadPicture(
  paper: SheetPaper,
  dataUrl: string | undefined,
  changes: PaperPad = {},
  first?: PaperPad,
): Promise<void> {
  refuseWhileViewing()
  const assertSameBusiness = pinBusiness()
  const imageAssetId = dataUrl ? await uploadAsset(dataUrl) : ''
  assertSameBusiness()
  if (dataUrl) rememberImage(imageAssetId, dataUrl)
  const old = getData().settings?.stationery?.[paper]?.imageAssetId
  await savePad(paper, { ...changes, imageAssetId }, first)
  if (old && old !== imageAssetId) {
    forgetImage(old)
    void deleteAsset(old)
  }
}
