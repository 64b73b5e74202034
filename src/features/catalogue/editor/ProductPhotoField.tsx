/*
 * Shows the product's picture as a tile that is pressed to add or change it. The component keeps
 * no picture itself: the pending choice comes in as `value`, goes out through `onChange`, and
 * takes precedence over the stored image found by `imageId`. A press hands over to the photo
 * picker, whose busy state and error are shown beside the tile.
 */
import { Image } from 'expo-image'
import { Pressable, StyleSheet, View } from 'react-native'

import { usePhotoPicker } from '@/features/attachments/photos/usePhotoPicker'
import { useRecordImage } from '@/store/views/recordImages'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { FormCard } from './FormCard'

/** A new picture as a data URL, null for none, absent while the stored one stays. */
export type ProductPhoto = string | null | undefined

type ProductPhotoFieldProps = {
  /**
   * Absent for a new product, or for one without a stored picture.
   */
  imageId: string | undefined
  value: ProductPhoto
  onChange: (value: ProductPhoto) => void
}

/**
 * Shared by the frame and the image, which have to stay the same size for the picture to fill the
 * tile.
 */
const TILE = 76

/** The product's picture in its form. It is stored with the product. */
export function ProductPhotoField({ imageId, value, onChange }: ProductPhotoFieldProps) {
  const { c } = useTheme()
  const stored = useRecordImage(imageId)
  // Only `undefined` falls back to the stored picture. With `value ?? stored`, a picture that was
  // just removed, which is `null`, would appear again.
  const source = value === undefined ? stored : value
  // Judged by `imageId` and not by `stored`, so the wording does not depend on the image being at
  // hand. With an id but no image yet, the tile shows the icon while the label already offers to
  // change the picture.
  const hasPhoto = value === undefined ? Boolean(imageId) : value !== null
  const { isBusy, error, choose } = usePhotoPicker({
    title: 'صورة الصنف',
    // Only passes the choice up to the form; nothing is written to the store here.
    onChange: async (dataUrl) => onChange(dataUrl),
  })
  const action = hasPhoto ? 'تغيير' : 'إضافة'
  return (
    <FormCard>
      <Pressable
        role="button"
        aria-label={`${action} صورة الصنف`}
        aria-busy={isBusy}
        disabled={isBusy}
        onPress={() => choose(hasPhoto)}
        style={({ pressed }) => [styles.field, pressed && styles.pressed]}
      >
        <View style={[styles.tile, { borderColor: c.rule }]}>
          {source ? (
            <Image
              source={source}
              contentFit="cover"
              accessibilityLabel=""
              aria-hidden
              style={styles.photo}
            />
          ) : (
            <FlatIcon name="gallery" size={26} color={c.muted} />
          )}
        </View>
        <View style={styles.words}>
          <Text bold tone={c.accentFg}>
            {isBusy ? 'جارٍ…' : `${action} ${hasPhoto ? 'الصورة' : 'صورة'}`}
          </Text>
          {error ? (
            <Text size={13} tone={c.debt}>
              {error}
            </Text>
          ) : (
            <Muted>تظهر في نقطة البيع والقائمة وبجانب السطر في الفاتورة.</Muted>
          )}
        </View>
      </Pressable>
    </FormCard>
  )
}

const styles = StyleSheet.create({
  field: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  pressed: { opacity: 0.7 },
  tile: {
    width: TILE,
    height: TILE,
    borderRadius: 14,
    borderWidth: 1,
    borderStyle: 'dashed',
    alignItems: 'center',
    justifyContent: 'center',
    overflow: 'hidden',
  },
  photo: { width: TILE, height: TILE },
  words: { flex: 1 },
})
