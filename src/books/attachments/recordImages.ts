/** Giving a record another photo, or none. The old one goes once the record no longer names it. */
import { inTurn } from '@/books/frame/turns'
import type { RecordId } from '@/core/records/record'
import { forgetImage, PHOTO_LISTS, type PhotoKind, rememberImage } from '@/store/views/recordImages'
import { deleteAsset, uploadAsset } from '@/store/webService/assets'
import { fieldDelete } from '@/store/writes/fieldValues'
import { userDoc } from '@/store/writes/paths'
import { updateDoc } from '@/store/writes/primitives'
import { refuseWhileViewing } from '@/store/writes/viewAs'

type Pictured = { readonly id: RecordId; readonly imageId?: string }

/** Gives the new photo's id, or nothing when it was removed. */
export async function setRecordImage(
  kind: PhotoKind,
  { id, imageId: old }: Pictured,
  dataUrl: string | null,
): Promise<string | undefined> {
  refuseWhileViewing()
  // Named before the upload, during which another business may be opened.
  const record = userDoc(PHOTO_LISTS[kind], id)
  const imageId = dataUrl ? await uploadAsset(dataUrl) : undefined
  if (imageId && dataUrl) rememberImage(imageId, dataUrl)
  await inTurn(() => updateDoc(record, { imageId: imageId ?? fieldDelete() }))
  if (old && old !== imageId) {
    forgetImage(old)
    void deleteAsset(old)
  }
  return imageId
}
