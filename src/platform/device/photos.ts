/** New photos: taken with the camera, or chosen among those that the user keeps. */
import { askForFiles, type DeviceFile } from './files'

export type PhotoRequest = {
  /** How many he may choose; one without it. */
  readonly most?: number
  /** The phone offers to cut it square. */
  readonly square?: boolean
}

/** The user has not allowed the app to use the camera. */
export const CAMERA_REFUSED = 'camera refused'

/** None when he backs out. */
export async function takePhoto(
  _request: PhotoRequest = {},
): Promise<readonly DeviceFile[] | typeof CAMERA_REFUSED> {
  return askForFiles({ accept: 'image/*', capture: 'environment' })
}

/** None when he backs out. */
export async function choosePhotos({ most = 1 }: PhotoRequest = {}): Promise<readonly DeviceFile[]> {
  const chosen = await askForFiles({ accept: 'image/*', multiple: most > 1 })
  return chosen.slice(0, most)
}

/** Where he can allow it. A browser has no such page that an app could open. */
export const openAppSettings: (() => void) | undefined = undefined
