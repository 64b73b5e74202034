import { IBMPlexMono_500Medium } from '@expo-google-fonts/ibm-plex-mono/500Medium'
import { IBMPlexMono_600SemiBold } from '@expo-google-fonts/ibm-plex-mono/600SemiBold'
import { IBMPlexSansArabic_400Regular } from '@expo-google-fonts/ibm-plex-sans-arabic/400Regular'
import { IBMPlexSansArabic_700Bold } from '@expo-google-fonts/ibm-plex-sans-arabic/700Bold'

import type * as Browser from './faces'
import { font } from './tokens'

/** The file behind each face. A free face stands in for the licensed text face. */
export const FACE_FILES: typeof Browser.FACE_FILES = {
  [font.regular]: IBMPlexSansArabic_400Regular,
  [font.bold]: IBMPlexSansArabic_700Bold,
  [font.figure]: IBMPlexMono_500Medium,
  [font.figureBold]: IBMPlexMono_600SemiBold,
}
