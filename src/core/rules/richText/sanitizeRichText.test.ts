// @vitest-environment jsdom
import { afterEach, expect, test, vi } from "vitest";
import { richTextFontOptions } from "./fonts";
import { hasRichTextContent, sanitizeAllowedHtml, sanitizeRichTextHtml } from "./sanitizeRichText";

// Gives back the DOMParser that the last test takes away, so that a test added after it parses
// again.
afterEach(() => vi.unstubAllGlobals());

// A case without a safe text is held only to the general checks on elements, attributes and text.
// In the scripts inside each other, the first tag is named "scr<script", which is no script but an
// unknown element, so it becomes a span and its text is kept. The tag that never ends has no
// closing bracket after it, so it counts as older plain text and is escaped: there "alert" may be
// read.
test.each([
  { name: "a script", html: "a<script>alert(1)</script>b", safe: "<p>ab</p>" },
  { name: "a script in capitals that never ends", html: "a<SCRIPT >alert(1)", safe: "<p>a</p>" },
  {
    name: "scripts inside each other",
    html: "<scr<script>ipt>1</scr</script>ipt>",
    safe: "<span>ipt&gt;1ipt&gt;</span>",
  },
  { name: "the sheet of a pasted text", html: "<style>p { color: red }</style><p>Pan</p>", safe: "<p>Pan</p>" },
  { name: "a handler", html: "<p onclick=alert(1)>Pan</p>", safe: "<p>Pan</p>" },
  { name: "a handler behind a slash", html: '<p/onmouseover="alert(1)"/x>Pan</p>', safe: "<p>Pan</p>" },
  { name: "a handler behind a line break", html: "<b\nonfocus\n=\nalert(1)>Pan</b>", safe: "<strong>Pan</strong>" },
  { name: "a picture that fails", html: "<img src=x onerror=alert(1)>Pan", safe: "<span></span>Pan" },
  { name: "a tag that never ends", html: '<img src="x" onerror="alert(1)"', isText: true },
  { name: "tags that close what they didn't open", html: "</div></body></html><i>Pan", safe: "<em>Pan</em>" },
  { name: "tags in a wrong order", html: "<b><i>Pan</b></i>", safe: "<strong><em>Pan</em></strong>" },
  { name: "a link to a script", html: "<a href=javascript:alert(1)>Pan</a>", safe: "<a>Pan</a>" },
  { name: "the same with a tab", html: '<a href="java&#9;script:alert(1)">Pan</a>', safe: "<a>Pan</a>" },
  { name: "the same as entities", html: '<a href="&#x6A;avascript&colon;alert(1)">Pan</a>', safe: "<a>Pan</a>" },
  { name: "the same behind an unseen sign", html: '<a href="&#1;JavaScript:alert(1)">Pan</a>', safe: "<a>Pan</a>" },
  { name: "a page in a link", html: '<a href="data:text/html,<script>alert(1)</script>">Pan</a>', safe: "<a>Pan</a>" },
  { name: "a drawing", html: "<svg onload=alert(1)><script>alert(1)</script></svg>", safe: "<span></span>" },
  {
    name: "a drawing's link",
    html: "<svg><a xlink:href=javascript:alert(1)><text>Pan</text></a></svg>",
    safe: "<span><a><span>Pan</span></a></span>",
  },
  {
    name: "what turns into a picture when it is read twice",
    html: "<math><mtext><table><mglyph><style><!--</style><img title='--&gt;&lt;img src=1 onerror=alert(1)&gt;'>",
  },
  { name: "the same in a comment", html: "<!--><img src=x onerror=alert(1)>-->", safe: "<span></span>--&gt;" },
  { name: "a hidden text", html: "<noscript><p title='</noscript><img src=x onerror=alert(1)>'></noscript>" },
  { name: "a frame", html: '<iframe srcdoc="<script>alert(1)</script>"></iframe>Pan', safe: "<span></span>Pan" },
  { name: "a form", html: '<form action="//x.co"><input name=pin><button formaction="//x.co">Pan</button></form>' },
  {
    name: "a style that loads or covers",
    html: '<p style="background:url(//x.co); position:fixed; color:#FF0000; text-align:center">Pan</p>',
    safe: '<p style="text-align: center; color: #ff0000">Pan</p>',
  },
  { name: "a class and an id", html: '<ul class="quorvi-checklist z-999" id="root"><li>Pan</li></ul>' },
])("$name does no harm", ({ html, safe, isText = false }) => {
  const result = sanitizeAllowedHtml(html);
  if (safe !== undefined) expect(result).toBe(safe);
  // Parsed once more, because markup can change its meaning between being written and being read.
  // What counts is the tree that a browser builds from the result.
  const { body } = new DOMParser().parseFromString(result, "text/html");
  for (const element of body.querySelectorAll("*")) {
    expect(element.localName).toMatch(/^(p|div|br|strong|em|u|s|ul|ol|li|a|span|font)$/);
    // An href would fail here as well, so a link whose address is good belongs in the next table.
    for (const { name, value } of element.attributes)
      expect(`${name}=${value}`).toMatch(/^(style=|class=quorvi-checklist$)/);
  }
  expect(body.textContent.includes("alert")).toBe(isText);
  // What is stored is read and written again with each edit.
  expect(sanitizeAllowedHtml(result)).toBe(result);
});

// A style wins over the old color and face attributes, which are read only where it says nothing.
// Weight 300 is dropped because weights from 400 to 900 pass, but the b still becomes strong. An
// empty style element is enough to make a text count as HTML, so its paragraph gets no alignment,
// unlike that of a plain text.
test.each([
  {
    html: '<font color="#0F0" face="lora, serif">Pan</font>',
    kept: '<font style="color: #00ff00; font-family: Lora, Georgia, serif">Pan</font>',
  },
  { html: '<b style="font-weight: 300; font-size: 20px">Pan</b>', kept: "<strong>Pan</strong>" },
  {
    html: '<span style="font-weight: 700; font-style: italic; text-decoration-line: underline; font-size: 22px">Pan</span>',
    kept: '<span style="font-weight: 700; font-style: italic; text-decoration-line: underline; font-size: 22px">Pan</span>',
  },
  { html: "<style></style>Pan &amp; queso", kept: "<p>Pan &amp; queso</p>" },
  { html: "<strike>Pan</strike><h1>Pan</h1>", kept: "<s>Pan</s><span>Pan</span>" },
  {
    html: '<a href="/politicas" target="_self">Pan</a>',
    kept: `<a href="${location.origin}/politicas" target="_blank" rel="noopener noreferrer">Pan</a>`,
  },
])("of $html remains $kept", ({ html, kept }) => {
  expect(sanitizeAllowedHtml(html)).toBe(kept);
});

test("every font is found again in what was written with it", () => {
  for (const { stack } of richTextFontOptions) {
    const written = document.createElement("p");
    written.style.fontFamily = stack;
    const kept = document.createElement("div");
    // The result is parsed rather than compared as a string, because quotes inside a style
    // attribute are written as entities and only getAttribute gives them back.
    kept.innerHTML = sanitizeAllowedHtml(written.outerHTML);
    expect(kept.querySelector("p")?.getAttribute("style")).toBe(`font-family: ${stack}`);
  }
});

const left = (html: string) => `<p style="text-align: left">${html}</p>`;

// In the first text the closing mark sets the alignment back to left, in capitals too. The two
// items wait until the empty line after the last break ends their list, and that line becomes a
// paragraph of its own. The line break of two signs counts once, or an empty paragraph would stand
// before the list. In "2 * 3 * 4" a blank follows the star, so nothing turns italic.
test.each([
  {
    text: "[center]\nCafé **de origen**\n[/CENTER]\r\n- Panela\n- *Cacao*\n",
    html: `<p style="text-align: center">Café <strong>de origen</strong></p><ul><li>Panela</li><li><em>Cacao</em></li></ul>${left("<br>")}`,
  },
  { text: "Caja de 20*30*40 cm, 2 * 3 * 4", html: left("Caja de 20*30*40 cm, 2 * 3 * 4") },
  { text: "Pan & queso < 5.000", html: left("Pan &amp; queso &lt; 5.000") },
  { text: "", html: left("<br>") },
])("an older text stays readable: $text", ({ text, html }) => {
  expect(sanitizeAllowedHtml(text)).toBe(html);
});

test("addresses become links, once, and sentences keep their ends", () => {
  const link = (href: string, label: string) =>
    `<a href="${href}" target="_blank" rel="noopener noreferrer">${label}</a>`;
  // The first address loses its full stop but keeps its slash, and its label shows the last part
  // of the path, decoded. The second loses both the bracket and the exclamation mark. The third is
  // a link already and keeps its own label.
  const html = `<p>Mira https://tienda.co/men%C3%BA/caf%C3%A9/. También (HTTPS://tienda.co)! ${link("https://x.co/", "https://x.co")}</p>`;
  const linked = sanitizeRichTextHtml(html);
  expect(linked).toBe(
    `<p>Mira ${link("https://tienda.co/men%C3%BA/caf%C3%A9/", "tienda.co / café")}. También (${link("https://tienda.co/", "tienda.co")})! ${link("https://x.co/", "https://x.co")}</p>`,
  );
  // A second pass finds nothing to do: the new labels have no scheme, and the label that has one
  // stands inside an anchor.
  expect(sanitizeRichTextHtml(linked)).toBe(linked);
  // A scheme with nothing behind it is no address, and "online=5" must not be taken for a handler.
  expect(sanitizeRichTextHtml("Paga online=5 en https://")).toBe(left("Paga online=5 en https://"));
});

test.each([
  { text: "", isRead: false },
  { text: "<p>&nbsp;<br></p><p> </p>", isRead: false },
  { text: "<style>p { color: red }</style>", isRead: false },
  { text: "Pan", isRead: true },
  { text: "<ul><li>&amp;</li></ul>", isRead: true },
])("«$text» says something: $isRead", ({ text, isRead }) => {
  // Even an empty text is cleaned into a paragraph with a break, so the answer can't come from the
  // length of the HTML. Tags and hard blanks are taken out first; an ampersand counts as something
  // to read.
  expect(hasRichTextContent(text)).toBe(isRead);
});

test("where there is no page to parse for, markup is shown as it was written", () => {
  // Both steps ask for DOMParser: the cleaning then escapes the whole text, and the search for
  // links returns it untouched.
  vi.stubGlobal("DOMParser", undefined);
  expect(sanitizeRichTextHtml("<b>Pan</b>\nQueso")).toBe("&lt;b&gt;Pan&lt;/b&gt;<br>Queso");
});
