import { removeKeptFiles } from '@/platform/device/keptFiles'
import { loadAsset } from '@/store/webService/assets'

/** Ends when the service has taken a picture away, which nobody who deletes one waits for. */
export async function pictureDeleted(assetId: string): Promise<void> {
  do await removeKeptFiles('pictures')
  while (await loadAsset(assetId))
}
