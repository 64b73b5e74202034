/**
 * From Android 15 on, a text view measures its ink instead of its advance, and then cuts the Arabic letters
 * that reach past the box which the layout gave it. This turns that measuring off for the whole app.
 */
const { AndroidConfig, withAndroidStyles } = require('expo/config-plugins')

const { assignStylesValue, getAppThemeGroup } = AndroidConfig.Styles
const TEXT_STYLE = { name: 'WholeInkText', parent: 'android:Widget.Material.TextView' }

module.exports = (config) =>
  withAndroidStyles(config, (mod) => {
    const withStyle = assignStylesValue(mod.modResults, {
      add: true,
      parent: TEXT_STYLE,
      name: 'android:useBoundsForWidth',
      value: 'false',
      targetApi: '35',
    })
    mod.modResults = assignStylesValue(withStyle, {
      add: true,
      parent: getAppThemeGroup(),
      name: 'android:textViewStyle',
      value: `@style/${TEXT_STYLE.name}`,
    })
    return mod
  })
