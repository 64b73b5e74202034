/*
 * Gets photos from the system's camera or library and turns them into the app's own file type.
 * Both ways share the same options and the same conversion. Only the camera asks for permission
 * here, and a refusal is returned as a value, not thrown.
 */
import { File } from 'expo-file-system'
import {
  type ImagePickerOptions,
  type ImagePickerResult,
  launchCameraAsync,
  launchImageLibraryAsync,
  requestCameraPermissionsAsync,
} from 'expo-image-picker'
import { Linking } from 'react-native'

import type { DeviceFile } from './files'
import { described } from './files.native'
import type * as Photos from './photos'

export const CAMERA_REFUSED: typeof Photos.CAMERA_REFUSED = 'camera refused'

export const takePhoto: typeof Photos.takePhoto = async (request = {}) => {
  const { granted } = await requestCameraPermissionsAsync()
  // After a refusal the camera is not opened at all. Backing out of it is something else, and
  // gives an empty list.
  return granted ? picked(await launchCameraAsync(optionsFor(request))) : CAMERA_REFUSED
}

export const choosePhotos: typeof Photos.choosePhotos = async (request = {}) =>
  picked(await launchImageLibraryAsync(optionsFor(request)))

export const openAppSettings: typeof Photos.openAppSettings = () => void Linking.openSettings()

/** At full quality: what is stored is made smaller by the app. */
function optionsFor({ most = 1, square }: Photos.PhotoRequest): ImagePickerOptions {
  // With most at 5 the user may choose up to five; without it, one. The 1:1 aspect matters only
  // when editing is on, which is when a square is asked for.
  return {
    mediaTypes: ['images'],
    quality: 1,
    allowsMultipleSelection: most > 1,
    selectionLimit: most,
    allowsEditing: square,
    aspect: [1, 1],
  }
}

/**
 * A cancelled picker has null for its assets, which becomes an empty list. A photo without a file
 * name is described with an empty one.
 */
function picked({ assets }: ImagePickerResult): DeviceFile[] {
  return (assets ?? []).map(({ uri, fileName, mimeType }) =>
    described(fileName ?? '', new File(uri), mimeType),
  )
}
