const { getDefaultConfig } = require('expo/metro-config')

const withLateCommonChunk = require('./plugins/withLateCommonChunk')

const config = getDefaultConfig(__dirname)

// The settings are compiled into the modules, and the cache would otherwise hand one build those of another.
const settings = Object.entries(process.env).filter(([name]) => name.startsWith('EXPO_PUBLIC_'))
config.cacheVersion = JSON.stringify(settings.sort())

config.resolver.assetExts.push('woff2', 'wasm')

/** What the gesture handler drew on before it had a browser's side of its own. It is never switched on. */
const OLD_GESTURES = /^@egjs\/hammerjs$|\/web_hammer\//
config.resolver.resolveRequest = (context, name, platform) =>
  platform === 'web' && OLD_GESTURES.test(name)
    ? { type: 'empty' }
    : context.resolveRequest(context, name, platform)

// An Arabic letter is two bytes as itself and six as an escape.
config.transformer.minifierConfig.output.ascii_only = false

module.exports = withLateCommonChunk(config)
