/**
 * Where the app begins in a browser. The routes named here, with all that they import, are the first load:
 * a newcomer's road up to signing in. Every other route is fetched later, so keep the shell's imports lean.
 */
import 'expo-router/entry'
import '@/screens/_layout'
import '@/screens/index'
import '@/screens/welcome'
import '@/screens/business-type'
import '@/screens/signin'

import { loadCommonChunkBeforeOthers } from '@/shell/start/commonChunk'
import { dropMisledTaps } from '@/ui/controls/misledTaps'

loadCommonChunkBeforeOthers()
dropMisledTaps()
