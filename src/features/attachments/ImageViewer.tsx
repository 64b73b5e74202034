/*
 * Shows one photo in a modal window, with its facts in a bar at the top and its actions in a bar
 * at the bottom. The caller owns the state: a view opens the window, undefined closes it, and the
 * buttons call back with the document. The photo sits inside Zoomable and the bars outside it, so
 * gestures enlarge the photo and leave the bars as they are.
 */
import { Image } from 'expo-image'
import { Pressable, StyleSheet, useWindowDimensions, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import { bytesParts, SOURCE_LABEL } from '@/core/attachments/fileTypes'
import type { Attachment } from '@/core/records/attachment'
import type { DeviceFile } from '@/platform/device/files'
import { useSetting } from '@/store/views/settings'
import { FlatIcon, type FlatIconName } from '@/ui/icons/FlatIcon'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Appear } from '@/ui/motion/Appear'
import { ModalWindow } from '@/ui/sheets/ModalWindow'
import { Text } from '@/ui/text/Text'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { dayOf } from './documentWords'
import { Zoomable } from './Zoomable'

/**
 * The two travel together because the picture is read from the file's uri, while the name, the
 * facts and the callbacks come from the document.
 */
export type ViewedImage = { readonly document: Attachment; readonly file: DeviceFile }

type ImageViewerProps = {
  view: ViewedImage | undefined
  onClose: () => void
  onShare: (document: Attachment) => void
  /** Absent where he may not. */
  onDelete?: (document: Attachment) => void
}

/** Over any photo, in either theme. */
const ON_DARK = { ink: '#ffffff', soft: 'rgba(255,255,255,0.72)', red: '#ff9a8f' }

/** One photo on the whole screen. */
export function ImageViewer({ view, onClose, onShare, onDelete }: ImageViewerProps) {
  // The image takes the window's full size and is fitted inside it: a photo of 4000 by 3000 in a
  // window of 400 by 800 is drawn 400 by 300, centred.
  const { width, height } = useWindowDimensions()
  const { top, bottom } = useSafeAreaInsets()
  // Without a view the content is unmounted, so a photo opened after closing starts at its normal
  // size. The bars come after the photo to be drawn over it, and the safe area insets are added to
  // their padding to keep their content clear of the screen's edges.
  return (
    <ModalWindow visible={Boolean(view)} label={view?.document.name} onRequestClose={onClose}>
      {view && (
        <Appear distance={0} style={styles.backdrop}>
          <Zoomable>
            <Image
              source={{ uri: view.file.uri }}
              accessibilityLabel={view.document.name}
              contentFit="contain"
              style={{ width, height }}
            />
          </Zoomable>
          <View style={[styles.head, { paddingTop: top + 8 }]}>
            <Facts document={view.document} />
            <Pressable role="button" aria-label="إغلاق" onPress={onClose} style={styles.close}>
              <LineIcon name="close" size={20} color={ON_DARK.ink} />
            </Pressable>
          </View>
          <View style={[styles.foot, { paddingBottom: bottom + 14 }]}>
            <BarButton icon="export" label="مشاركة" onPress={() => onShare(view.document)} />
            {onDelete && (
              <BarButton
                icon="trash-bin-trash"
                label="حذف"
                color={ON_DARK.red}
                onPress={() => onDelete(view.document)}
              />
            )}
          </View>
        </Appear>
      )}
    </ModalWindow>
  )
}

function Facts({ document }: { document: Attachment }) {
  const dateFormat = useSetting('dateFormat')
  const { name, size, source, createdByName } = document
  const { figure, unit } = bytesParts(size)
  // The name of who added it is joined to the source's label. A source without a label drops the
  // name too, and the filter below then leaves out the whole part, separator included.
  const origin = SOURCE_LABEL[source] && [SOURCE_LABEL[source], createdByName].filter(Boolean).join('، ')
  return (
    <View style={styles.facts}>
      <Text bold numberOfLines={1} tone={ON_DARK.ink}>
        {name}
      </Text>
      <Text size={12} numberOfLines={1} tone={ON_DARK.soft}>
        {[dayOf(document, dateFormat), `${figure} ${unit}`, origin].filter(Boolean).join(' · ')}
      </Text>
    </View>
  )
}

type BarButtonProps = { icon: FlatIconName; label: string; color?: string; onPress: () => void }

/**
 * The colour goes to icon and label alike; white is the default, and the delete button passes red.
 */
function BarButton({ icon, label, color = ON_DARK.ink, onPress }: BarButtonProps) {
  return (
    <Pressable
      role="button"
      onPress={onPress}
      style={({ pressed }) => [styles.button, pressed && styles.pressed]}
    >
      <FlatIcon name={icon} size={20} color={color} />
      <Text bold size={14} tone={color}>
        {label}
      </Text>
    </Pressable>
  )
}

/**
 * Partly transparent, so the photo shows through the bars while white text stays readable over a
 * bright one.
 */
const VEIL = 'rgba(5,8,18,0.62)'

const styles = StyleSheet.create({
  backdrop: { ...StyleSheet.absoluteFill, backgroundColor: '#05080f' },
  head: {
    position: 'absolute',
    top: 0,
    start: 0,
    end: 0,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: 16,
    paddingBottom: 8,
    backgroundColor: VEIL,
  },
  facts: { flex: 1 },
  close: {
    width: TOUCH_TARGET,
    height: TOUCH_TARGET,
    borderRadius: TOUCH_TARGET / 2,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: 'rgba(255,255,255,0.16)',
  },
  foot: {
    position: 'absolute',
    bottom: 0,
    start: 0,
    end: 0,
    flexDirection: 'row',
    justifyContent: 'center',
    gap: 12,
    paddingTop: 10,
    backgroundColor: VEIL,
  },
  button: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    minHeight: TOUCH_TARGET,
    paddingHorizontal: 20,
    borderRadius: TOUCH_TARGET / 2,
    backgroundColor: 'rgba(255,255,255,0.14)',
  },
  pressed: { opacity: 0.6 },
})
