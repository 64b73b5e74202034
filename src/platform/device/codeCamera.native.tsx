/*
 * Reads codes with the phone's camera through `expo-camera`. `useCameraAccess` boils the
 * permission down to the states that the browser's version uses, and `CodeCamera` passes on the
 * text of each scan, repeats included.
 */
import {
  type BarcodeScanningResult,
  type BarcodeSettings,
  CameraView,
  useCameraPermissions,
} from 'expo-camera'
import { Linking, StyleSheet } from 'react-native'

import type * as Browser from './codeCamera'

const READS: BarcodeSettings = {
  barcodeTypes: ['ean13', 'ean8', 'upc_a', 'upc_e', 'code128', 'code39', 'code93', 'itf14', 'codabar', 'qr'],
}

export const openCameraSettings: typeof Browser.openCameraSettings = () => void Linking.openSettings()

export const useCameraAccess: typeof Browser.useCameraAccess = () => {
  const [permission, request] = useCameraPermissions()
  // While the permission is still being looked up it is null, which counts as "askable". Only an
  // explicit false for `canAskAgain` makes it "refused".
  const access = permission?.granted ? 'granted' : permission?.canAskAgain === false ? 'refused' : 'askable'
  return [access, () => void request()]
}

export function CodeCamera({ onCode, onFailure }: Browser.CodeCameraProps) {
  return (
    <CameraView
      facing="back"
      barcodeScannerSettings={READS}
      onBarcodeScanned={({ data }: BarcodeScanningResult) => onCode(data)}
      onMountError={onFailure}
      style={StyleSheet.absoluteFill}
    />
  )
}
