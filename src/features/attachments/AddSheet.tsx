/*
 * Offers camera, photos and file as rows of a sheet and reports the chosen one through `onChoose`.
 * It holds no state, and a choice does not call `onClose` here, so closing the sheet afterwards is
 * up to the caller that sets `visible`.
 */
import { ActionRow, ActionSheet } from '@/ui/sheets/ActionSheet'
import type { AttachKind } from './useAttach'

type AddSheetProps = { visible: boolean; onClose: () => void; onChoose: (kind: AttachKind) => void }

/** Asks from where an attachment is to come. */
export function AddSheet({ visible, onClose, onChoose }: AddSheetProps) {
  return (
    <ActionSheet
      visible={visible}
      onClose={onClose}
      title="إضافة مرفق"
      line="صورة فاتورة، إيصال، عقد. يبقى مع السجل، ويُفتح من أي جهاز."
    >
      <ActionRow
        icon="camera"
        title="الكاميرا"
        hint="صوّر الفاتورة أو الإيصال الآن"
        onPress={() => onChoose('camera')}
      />
      <ActionRow
        divided
        icon="gallery"
        title="الصور"
        hint="اختر صورة أو أكثر محفوظة على الهاتف"
        onPress={() => onChoose('photos')}
      />
      <ActionRow
        divided
        icon="folder"
        title="ملف"
        hint="PDF وExcel وWord من الملفات"
        onPress={() => onChoose('file')}
      />
    </ActionSheet>
  )
}
