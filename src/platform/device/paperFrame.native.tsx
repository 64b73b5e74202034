/*
 * Shows a document in a web view whose page carries its own painter. The page posts "kd:ready"
 * once it has been read, and nothing is injected before that. Then the marks go over, followed by
 * the sheet; later each is sent again only when it changes. The page remembers its last sheet, so
 * new marks alone are enough to repaint it.
 */
import { useEffect, useRef, useState } from 'react'
import { WebView } from 'react-native-webview'

import type * as Browser from './paperFrame'

/** The same painting as in a browser, done inside the page: nothing reaches into it from outside. */
const PAINTER = `<script>
var __kd = {
  marks: [],
  last: null,
  useMarks: function (marks) {
    __kd.marks = marks
    if (__kd.last) __kd.paint.apply(null, __kd.last)
  },
  paint: function (html, zoom, focus) {
    __kd.last = [html, zoom, focus]
    var place = document.getElementById('kd')
    var made = document.createElement('template')
    made.innerHTML = html
    made.content.querySelectorAll('img[src^="kd-mark:"]').forEach(function (picture) {
      picture.src = __kd.marks[Number(picture.getAttribute('src').slice(8))] || ''
    })
    place.style.zoom = zoom
    place.replaceChildren(made.content)
    var focused = focus && place.querySelector(focus)
    if (!focused) return
    focused.style.outline = '1.5px dashed currentColor'
    focused.style.outlineOffset = '3px'
    var centre = function () {
      var box = focused.getBoundingClientRect()
      scrollBy(0, box.top + box.height / 2 - innerHeight / 2)
    }
    centre()
    place.querySelectorAll('img').forEach(function (picture) { picture.addEventListener('load', centre) })
  },
}
document.addEventListener('DOMContentLoaded', function () { ReactNativeWebView.postMessage('kd:ready') })
</script>`

/** As JSON it is a script's text, whatever the user typed. */
const asText = (value: unknown) => JSON.stringify(value ?? null).replace(/[\u2028\u2029]/g, ' ')

export function PaperFrame({ shell, sheet, marks, label, onReady }: Browser.PaperFrameProps) {
  const view = useRef<WebView>(null)
  const [isReady, setReady] = useState(false)

  // Pictures are large, and cross over only when they change.
  useEffect(() => {
    // The closing "true" gives the injected script a plain result, which the web view needs on
    // some platforms.
    if (isReady) view.current?.injectJavaScript(`__kd.useMarks(${asText(marks)});true`)
  }, [isReady, marks])

  // It stands after the effect for the marks because effects run in their order: when the page
  // becomes ready, the first painting already finds its pictures.
  useEffect(() => {
    const { html, zoom, focus } = sheet
    if (isReady) {
      // These become the arguments of the page's paint call: html "Hi", zoom 0.5 and no focus give
      // "Hi",0.5000,null.
      const said = [asText(html), zoom.toFixed(4), asText(focus)].join()
      view.current?.injectJavaScript(`__kd.paint(${said});true`)
    }
  }, [isReady, sheet])

  return (
    <WebView
      ref={view}
      accessibilityLabel={label}
      originWhitelist={['*']}
      source={{ html: shell.replace('</head>', () => `${PAINTER}</head>`) }}
      onMessage={({ nativeEvent }) => {
        // Whatever else the page may post is ignored.
        if (nativeEvent.data !== 'kd:ready') return
        setReady(true)
        onReady?.()
      }}
      nestedScrollEnabled
    />
  )
}
