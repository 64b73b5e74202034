/*
 * Draws a small round dot in whatever colour its caller passes.
 */
import { StyleSheet, View } from 'react-native'

export function StateDot({ colour }: { colour: string }) {
  return <View style={[styles.dot, { backgroundColor: colour }]} />
}

const styles = StyleSheet.create({ dot: { width: 9, height: 9, borderRadius: 5 } })
