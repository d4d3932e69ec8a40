/*
 * Builds the HTML frame that the portal's pages share, with the script and styles that go into it.
 * A shell without content carries the script, which posts the remembered session to the page's own
 * path and puts the returned html into main. Submitted forms take the same route, so a page gets
 * new content without leaving the document. A session in the reply is kept for later requests, and
 * a next address in it moves the browser on instead of showing html.
 */
import { pageStyle } from "../../../pages";
import { PORTAL_PATH } from "./page";

/** Writes a page. Without `content`, the page asks for its content by itself. */
export function writeShell(title: string, content = ""): string {
  // Empty content counts as none, because only its truthiness is checked. The script is then added
  // and fills the empty main; with content there is no script, so forms submit natively. SCRIPT
  // and STYLE are declared further down, which works because they are read only when the function
  // is called.
  return `<!doctype html>
<html lang="es">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${title} - 99Envios</title>
<style>${pageStyle}${STYLE}</style>
</head>
<body>
<main>${content}</main>
${content ? "" : `<script>${SCRIPT}</script>`}
</body>
</html>`;
}

/**
 * Names become the last part of each link's path, and titles go in as markup. If current matches
 * no entry, no link is marked.
 */
export function writeMenu(entries: { name: string; title: string }[], current: string): string {
  const links = entries.map(({ name, title }) => {
    // The attribute tells assistive technology which page is open, and the style for nav
    // a[aria-current] depends on it as well.
    return `<a href="${PORTAL_PATH}/${name}"${name === current ? ' aria-current="page"' : ""}>${title}</a>`;
  });
  return `<nav>${links.join("")}</nav>`;
}

/**
 * Some browsers don't let a framed page store anything. Then the frame's name remembers who is signed in, until it is
 * closed.
 */
const SCRIPT = `
  const main = document.querySelector("main");
  const KEY = "carrier-portal-session:";
  let storage;
  try {
    storage = localStorage;
  } catch {}
  const readSession = () => storage?.getItem(KEY) ?? (name.startsWith(KEY) ? name.slice(KEY.length) : "");
  const keepSession = (session) => {
    if (storage) storage.setItem(KEY, session);
    else name = KEY + session;
  };
  const load = async (form = "") => {
    const headers = { "X-Session": readSession() };
    const response = await fetch(location.pathname, { method: "POST", headers, body: String(form) }).catch(() => undefined);
    if (!response?.ok) {
      main.innerHTML = "<h1>El portal no responde</h1><p>Vuelve a abrirlo en un momento.</p>";
      return;
    }
    const { html, session, next } = await response.json();
    if (session) keepSession(session);
    if (next) location.assign(next);
    else main.innerHTML = html;
  };
  main.addEventListener("submit", (event) => {
    event.preventDefault();
    load(new URLSearchParams(new FormData(event.target, event.submitter)));
  });
  load();
`;

/**
 * This comes after pageStyle in the same style element, so it wins where both have rules of equal
 * weight. Colours such as --line and --brand are only used here, not defined. Up to 639px wide,
 * the table's head is hidden and each cell shows its data-label instead, so cells need that
 * attribute to stay understandable on a phone.
 */
const STYLE = `
  main { display: grid; gap: 16px; max-width: 960px; margin: 0 auto; padding: 20px 16px 32px; }
  h2 { margin: 0; font-size: 16px; line-height: 22px; font-weight: 600; }
  a { color: var(--brand); font-weight: 500; }
  .padded { padding: 16px; display: grid; gap: 12px; }
  .empty { padding: 24px 16px; text-align: center; }
  nav { display: flex; gap: 4px; overflow-x: auto; border-bottom: 1px solid var(--line); }
  nav a { padding: 12px; color: var(--muted); text-decoration: none; white-space: nowrap; }
  nav a[aria-current] { color: var(--ink); box-shadow: inset 0 -2px var(--brand); }
  .figures { display: grid; gap: 12px; grid-template-columns: repeat(auto-fit, minmax(180px, 1fr)); }
  .figures strong { font-size: 20px; font-variant-numeric: tabular-nums; }
  form { display: grid; gap: 16px; }
  @media (min-width: 640px) { .inline { display: flex; flex-wrap: wrap; align-items: end; } .inline label { flex: 1; } }
  select {
    height: 44px; padding: 0 12px; border: 1px solid var(--line); border-radius: 8px;
    background: var(--surface); color: var(--ink); font: inherit; font-size: 16px;
  }
  .main-action { padding: 0 20px; }
  td button {
    height: 36px; padding: 0 12px; border: 1px solid var(--line); border-radius: 8px;
    background: none; color: var(--ink); font: inherit; cursor: pointer;
  }
  dl { display: grid; grid-template-columns: auto 1fr; gap: 8px 16px; margin: 0; }
  dt { color: var(--muted); }
  dd { margin: 0; }
  code { font: 600 14px/20px ui-monospace, monospace; user-select: all; }
  .notice { padding: 12px 16px; border: 1px solid; border-radius: 8px; }
  .good { color: var(--brand); }
  .bad { color: var(--bad); }
  table { width: 100%; border-collapse: collapse; font-variant-numeric: tabular-nums; }
  th { padding: 12px 16px 8px; color: var(--muted); font-size: 13px; font-weight: 500; text-align: left; }
  td { padding: 10px 16px; border-top: 1px solid var(--line); }
  @media (max-width: 639px) {
    thead { display: none; }
    tr { display: block; padding: 12px 16px; border-top: 1px solid var(--line); }
    tr:first-child { border-top: 0; }
    td { display: flex; justify-content: space-between; gap: 16px; padding: 2px 0; border: 0; text-align: right; }
    td::before { content: attr(data-label); color: var(--muted); text-align: left; }
  }
`;
