/*
 * Shows the business's logo in a tile, with a button to add or change it and, once there is one, a
 * link to remove it. The logo is not held here: a chosen photo goes through `prepareLogo` into the
 * settings and comes back to the tile through `useSetting`. Failures are passed up as a sentence,
 * for the parent to show.
 */
import { Image } from 'expo-image'
import { StyleSheet, View } from 'react-native'

import { changeSettings } from '@/features/settings/changeSettings'
import { prepareLogo } from '@/features/settings/stamps/stampPicture'
import { choosePhotos } from '@/platform/device/photos'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { TextLink } from '@/ui/forms/TextLink'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { Card } from '@/ui/page/Card'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { light } from '@/ui/theme/tokens'

/** `onError` is told of each try: with a sentence, or with nothing once a new one begins. */
export function LogoCard({ onError }: { onError: (sentence: string) => void }) {
  const { c } = useTheme()
  const logo = useSetting('logo')
  // Shared by both controls: while a photo is being chosen and saved, the button is busy and the
  // removal link is disabled, so the two cannot cross.
  const { isBusy, run } = useOneAtATime()

  const choose = () =>
    run(async () => {
      onError('')
      try {
        // An empty list leaves `photo` undefined, and the logo stays as it was with no error
        // shown.
        const [photo] = await choosePhotos()
        // Awaited inside the `try`, so a failure while preparing or saving ends in the same
        // sentence as a failure to pick.
        if (photo) await changeSettings({ logo: await prepareLogo(photo) })
      } catch (error) {
        console.warn('logo', error)
        onError('تعذّرت قراءة الصورة. جرّب صورة أخرى.')
      }
    })

  return (
    <Card style={styles.card}>
      <View style={[styles.tile, { borderColor: c.rule }]}>
        {logo ? (
          <Image source={logo} contentFit="contain" accessibilityLabel="شعار النشاط" style={styles.logo} />
        ) : (
          <FlatIcon name="gallery" size={26} color={light.muted} />
        )}
      </View>
      <View style={styles.actions}>
        <Button variant="soft" busy={isBusy} onPress={choose}>
          {logo ? 'تغيير الشعار' : 'إضافة شعار'}
        </Button>
        {logo && (
          <TextLink
            label="إزالة الشعار"
            tone="debt"
            disabled={isBusy}
            onPress={() => void changeSettings({ logo: undefined })}
          />
        )}
      </View>
    </Card>
  )
}

/**
 * The logo box is 10 points smaller than the tile both ways, which leaves about 5 points around
 * it. The picture is contained, so a wide or tall logo is never cropped.
 */
const styles = StyleSheet.create({
  card: { flexDirection: 'row', alignItems: 'center', gap: 14 },
  tile: {
    width: 84,
    height: 64,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: StyleSheet.hairlineWidth,
    borderRadius: 10,
    backgroundColor: light.card,
  },
  logo: { width: 74, height: 54 },
  actions: { flex: 1, gap: 8 },
})
