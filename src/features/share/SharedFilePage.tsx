/*
 * Shows a file behind a public link and lets its reader save it. BehindLink fetches it by the
 * token and deals with loading, a closed link and a failed try; SharedFile is drawn only with a
 * file in hand. An image is shown itself, and another type of file as an icon, with its name and
 * size in the header.
 */
import { Image } from 'expo-image'
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import { formatBytes } from '@/core/attachments/fileTypes'
import type { DeviceFile } from '@/platform/device/files'
import { shareFile } from '@/platform/device/share'
import { fetchSharedFile } from '@/store/webService/links'
import { Button } from '@/ui/controls/Button'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { alertRefusal } from '@/ui/notices/refusals'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { BehindLink } from './BehindLink'

/**
 * The link alone does not tell which of these happened, so the text names the possible reasons
 * together. It appears when fetchSharedFile gives nothing.
 */
const CLOSED =
  'مضت سبعة أيام على إرساله، أو حُذف الملف، أو نقص منه حرف عند نسخه. اطلب رابطًا جديدًا ممن أرسله إليك.'

/** An attachment whose link was sent to somebody. */
export function SharedFilePage({ token }: { token: string }) {
  // Passing the fetch as a function lets BehindLink call it again when the reader retries.
  return (
    <BehindLink open={() => fetchSharedFile(token)} closed={CLOSED}>
      {(file) => <SharedFile file={file} />}
    </BehindLink>
  )
}

/**
 * The MIME type decides, not the ending of the name: image/png is drawn, application/pdf gets the
 * icon. Sharing that fails raises an alert and leaves the page open for another press.
 */
function SharedFile({ file }: { file: DeviceFile }) {
  const { c } = useTheme()
  const { bottom } = useSafeAreaInsets()
  return (
    <Screen>
      <PageHeader title={file.name} subtitle={formatBytes(file.size)} />
      <View style={styles.file}>
        {file.mimeType.startsWith('image/') ? (
          <Image
            source={file.uri}
            contentFit="contain"
            accessibilityLabel={file.name}
            style={styles.picture}
          />
        ) : (
          <FlatIcon name="document-text" size={96} color={c.muted} />
        )}
      </View>
      <View style={{ paddingHorizontal: 16, paddingBottom: bottom + 12 }}>
        <Button
          variant="secondary"
          onPress={() => shareFile(file).catch((error) => alertRefusal(error, 'تعذّر حفظ الملف'))}
        >
          احفظ الملف
        </Button>
      </View>
    </Screen>
  )
}

/**
 * The picture's full width and height are those of the padded box, which takes the room between
 * header and button.
 */
const styles = StyleSheet.create({
  file: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: 16 },
  picture: { width: '100%', height: '100%' },
})
