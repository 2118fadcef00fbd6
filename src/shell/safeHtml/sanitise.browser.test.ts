import { expect, test } from 'vitest'
import { hostedBy } from '../../../tests/setup/phone.ts'
import { sanitise } from './sanitise.ts'

const mention =
  '<span class="mention" data-id="12" data-value="钙片 &lt;D3&gt;" data-denotation-char="@">' +
  '<span contenteditable="false"><span class="mention-denotation-char">@</span>钙片 &lt;D3&gt;</span></span>'

test('what the note editor writes stays to the letter', async () => {
  const note = `<p><strong>饭后</strong> ${mention}<br><span style="color: red;">停药</span></p><ol><li>一</li></ol>`
  expect(await sanitise(note)).toBe(note)
})

test.each([
  ['<img src=x onerror="alert(1)">', '<img src="x">'],
  ['<p onclick="alert(1)">文</p><script>alert(1)</script>', '<p>文</p>'],
  ['<a href="javascript:alert(1)">看</a>', '<a target="_blank" rel="noopener noreferrer">看</a>'],
  [
    '<div id="app" class="van-overlay" style="position: fixed; inset: 0px; color: red;">盖</div>',
    '<div class="" style="color: red;">盖</div>',
  ],
  // Neither sizes and margins nor the styles of our own components lay anything over the page.
  [
    '<a href="https://x.example" style="padding: 999px; margin: -999px; font-size: 999px; color: red;">盖</a>',
    '<a href="https://x.example" style="color: red;" target="_blank" rel="noopener noreferrer">盖</a>',
  ],
  ['<header data-v-1a2b3c="" data-theme="dark">盖</header>', '<header>盖</header>'],
  ['<img src="x" width="9999" align="left"><audio src="x" autoplay></audio>', '<img src="x">'],
  // Whoever serves a picture learns who reads the text.
  [
    '早<img src="https://x.example/1.png">上<img src="//x.example/1.png"><img srcset="https://x.example/1.png">',
    '早上',
  ],
  ['<img src="data:image/png;base64,AA==">', '<img src="data:image/png;base64,AA==">'],
  ['<a href="#/login">进</a>', '<a target="_blank" rel="noopener noreferrer">进</a>'],
  // A link to ourselves could log somebody else in.
  [
    `<a href="${location.href.split('#')[0]}#/loginSelect?huaweiLogin=huaweiLogin">进</a>`,
    '<a target="_blank" rel="noopener noreferrer">进</a>',
  ],
  ['<form action="https://x.example"><input name="p">密码</form>', '密码'],
  ['3 < 5', '3 &lt; 5'],
])('%s becomes harmless', async (given, safe) => {
  expect(await sanitise(given)).toBe(safe)
})

test('a link opens in a view of its own, which the shell can close again', async () => {
  const phone = hostedBy('Android')
  const text = document.body.appendChild(document.createElement('p'))
  text.innerHTML = await sanitise('<a href="https://x.example/a"><b>看</b></a>')
  text.querySelector('b')!.click()
  expect(phone.actions.at(-1)).toMatchObject({ action: 'openWebview', payload: { url: 'https://x.example/a' } })
  text.remove()
})
