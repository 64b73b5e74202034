/** Expo's own preset. A browser runs an animation's functions as they are, and needs no second copy of them as text. */
const WORKLETS_WITHOUT_TEXT = { plugins: [['react-native-worklets/plugin', { omitNativeOnlyData: true }]] }

module.exports = (api) => {
  const isForBrowser = api.caller((caller) => caller?.platform === 'web')
  return isForBrowser
    ? { presets: [WORKLETS_WITHOUT_TEXT, ['babel-preset-expo', { worklets: false, reanimated: false }]] }
    : { presets: ['babel-preset-expo'] }
}
