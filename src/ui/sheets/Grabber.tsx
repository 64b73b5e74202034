import { StyleSheet, View } from 'react-native'

import { useTheme } from '@/ui/theme/ThemeProvider'

/** The small bar that says a sheet can be pulled down. */
export function Grabber() {
  const { c } = useTheme()
  return <View style={[styles.grabber, { backgroundColor: c.rule }]} />
}

const styles = StyleSheet.create({
  grabber: { alignSelf: 'center', width: 38, height: 4, marginBottom: 10, borderRadius: 2 },
})
