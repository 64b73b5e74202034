import { StyleSheet, View } from 'react-native'

/**
 * Both shades are see-through black, so whatever lies under the sketch shows through the bars.
 */
const LIGHT = 'rgba(0,0,0,0.12)'
const DARK = 'rgba(0,0,0,0.22)'

/** How a document will lie in the area that it is printed on. */
export function DocSketch() {
  return (
    <View aria-hidden style={styles.sketch}>
      <View style={styles.row}>
        <View style={[styles.bar, { width: '38%', height: 10, backgroundColor: DARK }]} />
        <View style={[styles.bar, { width: '26%' }]} />
      </View>
      <View style={[styles.bar, { width: '44%', alignSelf: 'flex-end' }]} />
      <View style={[styles.bar, { height: 9, backgroundColor: DARK }]} />
      {['52%', '40%', '52%', '40%'].map((width, at) => (
        <View key={String(at)} style={[styles.row, styles.ruled]}>
          <View style={[styles.bar, { width: width as '52%' }]} />
          <View style={[styles.bar, { width: '18%' }]} />
        </View>
      ))}
      <View
        style={[styles.bar, { width: '42%', height: 12, alignSelf: 'flex-end', backgroundColor: DARK }]}
      />
    </View>
  )
}

/**
 * The sketch fills its parent through `flex`, so the parent decides its size.
 */
const styles = StyleSheet.create({
  sketch: { flex: 1, gap: 7, padding: '7%' },
  row: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  ruled: { paddingBottom: 6, borderBottomWidth: StyleSheet.hairlineWidth, borderColor: DARK },
  bar: { height: 5, borderRadius: 2, backgroundColor: LIGHT },
})
