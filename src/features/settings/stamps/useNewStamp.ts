/*
 * Holds the state of making a stamp or signature, from picking a photo to storing the result. A
 * picked photo is decoded small for the preview, which is drawn again whenever the ink settings
 * change. Saving goes back to the photo file itself and applies the same settings at working size.
 * Picking and saving share one runner, which sets the phase and turns a failure into a sentence to
 * show.
 */
import { useEffect, useRef, useState } from 'react'

import { addStamp } from '@/books/settings/saveStamp'
import { assetErrorMessage } from '@/core/attachments/assetErrors'
import { newId } from '@/core/records/record'
import { STAMP_KIND_LABEL, type StampKind } from '@/core/settings/stamp'
import {
  DEFAULT_INK,
  type InkSettings,
  type InkVerdict,
  PREVIEW_EDGE,
  type PreparedStamp,
  renderStamp,
} from '@/core/settings/stampInk'
import type { DeviceFile } from '@/platform/device/files'
import { CAMERA_REFUSED, choosePhotos, takePhoto } from '@/platform/device/photos'
import { useStamps } from '@/store/views/lists'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { goBack } from '@/ui/page/goBack'
import { decodeStamp, encodeStamp, processStamp } from './stampPicture'

/**
 * The file is kept beside its decoded pixels because those are sized for the preview and saving
 * decodes the file anew.
 */
type Photo = { readonly file: DeviceFile; readonly prepared: PreparedStamp }

/**
 * Picture and verdict are set together, so that a verdict is not shown beside the picture of other
 * settings.
 */
type Preview = { readonly dataUrl: string; readonly verdict: InkVerdict }

const PICKERS = { camera: () => takePhoto(), photos: () => choosePhotos() }

/** A new stamp or signature: its photo, how the ink is lifted off it, and its saving. */
export function useNewStamp(kind: StampKind) {
  const [photo, setPhoto] = useState<Photo>()
  const [ink, setInk] = useState(DEFAULT_INK)
  const [name, setName] = useState('')
  const [error, setError] = useState('')
  const [phase, setPhase] = useState<'picking' | 'saving'>()
  const { run } = useOneAtATime()
  // Made once for the life of the form, so a second try after a failed save carries the same id.
  const [id] = useState(newId)
  const ofKind = (useStamps() ?? []).filter((stamp) => stamp.kind === kind)
  const preview = usePreview(photo?.prepared, ink)

  // The failure is caught before the phase is cleared, so the form leaves its busy state whether
  // the work succeeds or fails. An earlier error is wiped as the next attempt begins.
  const attempt = (
    during: 'picking' | 'saving',
    work: () => Promise<unknown>,
    sentence: (e: unknown) => string,
  ) =>
    run(async () => {
      setPhase(during)
      setError('')
      await work().catch((failure: unknown) => setError(sentence(failure)))
      setPhase(undefined)
    })

  const pick = (source: keyof typeof PICKERS) =>
    attempt(
      'picking',
      async () => {
        const picked = await PICKERS[source]()
        if (picked === CAMERA_REFUSED) {
          return setError('لم يُسمح باستخدام الكاميرا. اسمح بها من إعدادات الهاتف، أو اختر صورة من الصور.')
        }
        const [file] = picked
        // No file was picked, so the photo and settings already there stay.
        if (!file) return
        // Decoding comes before the state is set: an unreadable picture leaves the former photo in
        // place. The ink settings then start over, as they were tuned to the photo before.
        setPhoto({ file, prepared: await decodeStamp(file, PREVIEW_EDGE) })
        setInk(DEFAULT_INK)
      },
      () => 'تعذّرت قراءة الصورة. جرّب صورة أخرى.',
    )

  const save = () =>
    attempt(
      'saving',
      async () => {
        if (!photo) return
        const label = STAMP_KIND_LABEL[kind]
        const count = ofKind.length
        // With two of the kind stored, an unnamed third is called by the label and 3. The first
        // gets the bare label and becomes the default.
        await addStamp(await processStamp(photo.file, ink), {
          ...{ id, kind, placement: 'footer-end', scale: 1 },
          name: name.trim() || (count > 0 ? `${label} ${count + 1}` : label),
          isDefault: count === 0,
        })
        goBack('/settings/stamps')
      },
      assetErrorMessage,
    )

  return { photo, ink, setInk, name, setName, error, phase, preview, pick, save }
}

/** Of quick changes, only the last is drawn. */
function usePreview(prepared: PreparedStamp | undefined, ink: InkSettings): Preview | undefined {
  const [preview, setPreview] = useState<Preview>()
  const latest = useRef<object>(undefined)
  useEffect(() => {
    if (!prepared) return
    // A fresh object marks each run. Cancelling the frame stops a drawing that has not begun, but
    // one already encoding goes on, and comparing marks drops its late result.
    const turn = {}
    latest.current = turn
    const frame = requestAnimationFrame(async () => {
      const { pixels, verdict } = renderStamp(prepared, ink)
      const { dataUrl } = await encodeStamp(pixels)
      if (latest.current === turn) setPreview({ dataUrl, verdict })
    })
    return () => cancelAnimationFrame(frame)
  }, [prepared, ink])
  return preview
}
