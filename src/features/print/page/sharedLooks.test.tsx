/*
 * Runs real markup through `shareLooks`, so the escaping of the one and the patterns of the other
 * are tested together.
 */
import { markupOf } from './markup'
import { shareLooks } from './sharedLooks'

it('says a look once, and leaves alone what is none or could break out of a rule', () => {
  const face = { fontFamily: '"Plex", sans-serif' }
  const hostile = { color: 'red}*{display:none' }
  const { markup, css } = shareLooks(
    markupOf(
      <div className="kd-copy" style={{ margin: 0 }}>
        <b style={face}>1</b>
        <b style={face}>{'<i style="color:red">'}</b>
        <b style={hostile}>2</b>
        <b style={{ color: '</style><script>' }}>3</b>
      </div>,
    ),
  )
  // Only the face becomes a rule. The outer element already has a class, one colour holds braces,
  // and the other holds "&lt;", whose semicolon would end the declaration.
  expect(css).toBe('.l0{font-family:"Plex", sans-serif}')
  expect(markup).toBe(
    '<div class="kd-copy" style="margin:0"><b class="l0">1</b>' +
      '<b class="l0">&lt;i style=&quot;color:red&quot;&gt;</b><b style="color:red}*{display:none">2</b>' +
      '<b style="color:&lt;/style&gt;&lt;script&gt;">3</b></div>',
  )
})
