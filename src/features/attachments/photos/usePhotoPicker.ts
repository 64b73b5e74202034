/*
 * Opens a menu for taking, choosing or removing a photo and passes the outcome to `onChange`. Both
 * sources share one path: pick, cut square, hand on. Each run goes through `useOneAtATime`, which
 * also supplies `isBusy`, and failures end as text either in `onError` or in `error`.
 */
import { useState } from 'react'

import { assetErrorMessage } from '@/core/attachments/assetErrors'
import { LedgerRefusal } from '@/core/values/refusal'
import type { DeviceFile } from '@/platform/device/files'
import { CAMERA_REFUSED, choosePhotos, takePhoto } from '@/platform/device/photos'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { openRowMenu } from '@/ui/rows/menu'
import { squarePhoto } from './squarePhoto'

type PhotoPicker = {
  readonly title: string
  /** Gets the new photo as a data URL, or null for none. It may refuse. */
  readonly onChange: (dataUrl: string | null) => Promise<unknown>
  /** Without it, the text is given back as `error`. */
  readonly onError?: (text: string) => void
}

/**
 * A refused camera is a normal answer of the picker, not an exception, so it has its own text.
 */
const NO_CAMERA = 'لم يُسمح باستخدام الكاميرا. اسمح بها من إعدادات الهاتف، أو اختر صورة من الصور.'
const UNREADABLE = 'تعذّرت قراءة الصورة. جرّب صورة أخرى.'

/** Asks from where a record's photo is to come, and hands it on cut square. */
export function usePhotoPicker({ title, onChange, onError }: PhotoPicker) {
  const [error, setError] = useState('')
  const { isBusy, run } = useOneAtATime()
  // One receiver or the other: with `onError` given, `error` stays empty.
  const tell = onError ?? setError

  // Catches its own failures and so does not reject when storing fails. That keeps them apart from
  // the unreadable picture in `choose`.
  const change = async (dataUrl: string | null) => {
    try {
      await onChange(dataUrl)
    } catch (failure) {
      // A refusal carries words meant for the user; other failures are first turned into some.
      tell(failure instanceof LedgerRefusal ? failure.message : assetErrorMessage(failure))
    }
  }

  // Returns the handler for a menu row, so that nothing is picked until the row is pressed.
  const choose = (pick: () => Promise<readonly DeviceFile[] | typeof CAMERA_REFUSED>) => () =>
    run(async () => {
      setError('')
      try {
        const picked = await pick()
        if (picked === CAMERA_REFUSED) return tell(NO_CAMERA)
        // Only the first photo is used. An empty list ends quietly, with the old photo untouched.
        const [photo] = picked
        if (photo) await change(await squarePhoto(photo))
      } catch {
        // Reached when picking or cutting fails.
        tell(UNREADABLE)
      }
    })

  // Needs no catch of its own, because `change` has one.
  const remove = () =>
    run(() => {
      setError('')
      return change(null)
    })

  return {
    isBusy,
    error,
    // `hasPhoto` decides whether the menu has a row for removal.
    choose: (hasPhoto: boolean) =>
      openRowMenu({
        title,
        items: [
          {
            key: 'camera',
            label: 'التقاط صورة',
            icon: 'camera',
            onPress: choose(() => takePhoto({ square: true })),
          },
          {
            key: 'photos',
            label: 'اختيار من الصور',
            icon: 'gallery',
            onPress: choose(() => choosePhotos({ square: true })),
          },
          ...(hasPhoto
            ? [
                {
                  key: 'remove',
                  label: 'إزالة الصورة',
                  icon: 'trash-bin-trash' as const,
                  danger: true,
                  onPress: remove,
                },
              ]
            : []),
        ],
      }),
  }
}
