/** `npm start`: serves the app and opens it in a browser. Where none can be opened, Expo would end with an error. */
import { succeeds } from './run.mts'

const { platform, env, argv } = process
const hasBrowser =
  platform !== 'linux' || env.BROWSER || env.DISPLAY || env.WAYLAND_DISPLAY || env.WSL_DISTRO_NAME

const command = ['expo start --web', ...argv.slice(2)].join(' ')
process.exitCode = (await succeeds(command, hasBrowser ? {} : { BROWSER: 'none' })) ? 0 : 1
