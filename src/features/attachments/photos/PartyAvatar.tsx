/*
 * Joins the avatar with the photo picker for a customer or a supplier. A picked photo goes from
 * the picker to `setRecordImage` as a data URL, and the avatar shows whatever image the party's
 * `imageId` leads to.
 */
import { setRecordImage } from '@/books/attachments/recordImages'
import type { RecordId } from '@/core/records/record'
import { showAlert } from '@/platform/device/alerts'
import { useRecordImage } from '@/store/views/recordImages'
import { Avatar } from '@/ui/panels/Avatar'
import { usePhotoPicker } from './usePhotoPicker'

type PartyAvatarProps = {
  kind: 'customer' | 'supplier'
  /**
   * Without an `imageId` the party counts as having no photo.
   */
  party: { readonly id: RecordId; readonly name: string; readonly imageId?: string }
  size?: number
  editable?: boolean
}

/** The face of a customer or a supplier, and the way to another one. */
export function PartyAvatar({ kind, party, size = 44, editable }: PartyAvatarProps) {
  const word = kind === 'customer' ? 'الزبون' : 'المورّد'
  // Judged by the id and not by the loaded picture, so removal is offered even while the image is
  // still on its way.
  const hasPhoto = Boolean(party.imageId)
  const { isBusy, choose } = usePhotoPicker({
    title: `صورة ${word}`,
    // Null arrives here when the photo is to be removed.
    onChange: (dataUrl) => setRecordImage(kind, party, dataUrl),
    onError: (message) => showAlert({ title: 'تعذّرت الصورة', message }),
  })
  const edit = {
    label: `${hasPhoto ? 'تغيير' : 'إضافة'} صورة ${word}`,
    onPress: () => choose(hasPhoto),
    busy: isBusy,
  }
  return (
    <Avatar
      name={party.name}
      size={size}
      photo={useRecordImage(party.imageId)}
      edit={editable ? edit : undefined}
    />
  )
}
