/*
 * Lets the user fit a frame to the sheet in a freshly picked photo before anything is stored. The
 * photo, its crop and the busy phase live in `pad`: dragging goes to `pad.setCrop`, and the two
 * buttons end the step through `pad.keep` or `pad.drop`.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

import { Button } from '@/ui/controls/Button'
import { Muted } from '@/ui/text/Muted'
import { FrameEditor } from './FrameEditor'
import type { Pad, PendingPhoto } from './usePad'

/**
 * The crop is counted in hundredths of the photo, not in pixels: a `left` of 10 cuts off a tenth
 * of the width.
 */
const WHOLE_PHOTO = { w: 100, h: 100 }

type PadCropProps = {
  pad: Pad
  pending: PendingPhoto
  /** What came of the last attempt to keep it. */
  note: ReactNode
}

/** Which part of a new photo is the sheet. */
export function PadCrop({ pad, pending: { photo, crop, found }, note }: PadCropProps) {
  // Both buttons rest during any phase, so `drop` can't discard the file that `keep` is still
  // reading.
  const isBusy = pad.phase !== undefined
  return (
    <View style={styles.page}>
      <Muted>
        {found
          ? 'وجدنا حواف ورقتك. إن لم يطابقها الإطار فاسحبه إليها.'
          : 'لم نجد حواف ورقتك وحدها. اسحب الإطار إليها.'}
      </Muted>
      <FrameEditor
        look="crop"
        size={WHOLE_PHOTO}
        aspect={photo.width / photo.height}
        value={crop}
        onChange={pad.setCrop}
        min={20}
        step={0.25}
        image={photo.file.uri}
      />
      {note}
      <Button busy={pad.phase === 'saving'} disabled={isBusy} onPress={pad.keep}>
        احفظ صورة الورق
      </Button>
      <Button variant="ghost" disabled={isBusy} onPress={pad.drop}>
        إلغاء
      </Button>
    </View>
  )
}

const styles = StyleSheet.create({ page: { gap: 12 } })
