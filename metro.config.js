const { join } = require('node:path')

const { getDefaultConfig } = require('expo/metro-config')

const withLateCommonChunk = require('./plugins/withLateCommonChunk')

const config = getDefaultConfig(__dirname)

// The settings are compiled into the modules, and the cache would otherwise hand one build those of another.
const settings = Object.entries(process.env).filter(([name]) => name.startsWith('EXPO_PUBLIC_'))
config.cacheVersion = JSON.stringify(settings.sort())

config.resolver.assetExts.push('woff2', 'wasm')

/** What the gesture handler drew on before it had a browser's side of its own. It is never switched on. */
const OLD_GESTURES = /^@egjs\/hammerjs$|\/web_hammer\//
/** Modules of the router in whose place ours stand, which tell why. */
const REPLACED = new Map([
  ['./createMemoryHistory', 'src/platform/device/leaving'],
  ['./views/SuspenseFallback', 'src/shell/start/screenOnItsWay'],
])
config.resolver.resolveRequest = (context, name, platform) => {
  if (platform === 'web' && OLD_GESTURES.test(name)) return { type: 'empty' }
  const ours = platform === 'web' && REPLACED.get(name)
  return context.resolveRequest(context, ours ? join(__dirname, ours) : name, platform)
}

// An Arabic letter is two bytes as itself and six as an escape.
config.transformer.minifierConfig.output.ascii_only = false

module.exports = withLateCommonChunk(config)
