/** Shared by the backend's own pages. On a real project, people see the pages of outside services instead. */

export function escapeHtml(text: string): string {
  return text.replace(/[&<>"']/g, (character) => `&#${character.charCodeAt(0)};`);
}

export const pageStyle = `
  :root {
    color-scheme: light dark;
    --ground: #f9fafb; --surface: #ffffff; --hover: #f9fafb; --tile: #f3f4f6; --line: #e5e7eb;
    --ink: #111827; --muted: #6b7280; --brand: #0f766e; --on-brand: #ffffff; --bad: #b91c1c;
  }
  @media (prefers-color-scheme: dark) {
    :root {
      --ground: #000000; --surface: #121214; --hover: #1b1b1f; --tile: #27272a; --line: #27272a;
      --ink: #f8fafc; --muted: #a1a1aa; --brand: #14b8a6; --on-brand: #111827; --bad: #f87171;
    }
  }
  * { box-sizing: border-box; }
  body {
    margin: 0;
    background: var(--ground);
    color: var(--ink);
    font: 14px/20px system-ui, -apple-system, "Segoe UI", Roboto, "Helvetica Neue", Arial, sans-serif;
  }
  h1 { margin: 0; font-size: 20px; line-height: 28px; font-weight: 600; }
  p { margin: 0; }
  .muted { color: var(--muted); }
  .card { overflow: hidden; border: 1px solid var(--line); border-radius: 12px; background: var(--surface); }
  label { display: grid; gap: 6px; font-size: 13px; line-height: 18px; font-weight: 500; }
  input {
    width: 100%; height: 44px; padding: 0 12px; border: 1px solid var(--line); border-radius: 8px;
    background: var(--surface); color: var(--ink); font: inherit; font-size: 16px; font-weight: 400;
  }
  .main-action {
    height: 44px; border: 0; border-radius: 8px; background: var(--brand); color: var(--on-brand);
    font: inherit; font-weight: 600; cursor: pointer;
  }
  :focus-visible { outline: 2px solid var(--brand); outline-offset: -2px; }
  .main-action:focus-visible { outline-offset: 2px; }
`;

interface PlayedService {
  name: string;
  /** The path of the service's first page. */
  path: string;
  /** Tells people that this isn't the real service. */
  note: string;
}

/** Writes a page of an outside service that the local backend simulates. `content` is HTML and isn't escaped. */
export function writeServicePage({ name, path, note }: PlayedService, title: string, content: string): string {
  return `<!doctype html>
<html lang="es">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${escapeHtml(title)} - ${name}</title>
<style>${pageStyle}${servicePageStyle}</style>
</head>
<body>
<header><a href="${path}">${name}</a>
<span class="muted">${note}</span></header>
<main>
<h1>${escapeHtml(title)}</h1>
${content}
</main>
</body>
</html>`;
}

const servicePageStyle = `
  header { display: flex; flex-wrap: wrap; gap: 4px 16px; padding: 12px 16px; border-bottom: 1px solid var(--line); background: var(--surface); }
  header a { color: var(--ink); font-weight: 600; text-decoration: none; }
  main { display: grid; gap: 16px; max-width: 760px; margin: 0 auto; padding: 24px 16px; }
  h2 { margin: 0; font-size: 16px; line-height: 24px; }
  a { color: var(--brand); }
  img { display: block; border-radius: 8px; }
  .padded { display: grid; gap: 12px; padding: 16px; }
  .price { font-size: 28px; line-height: 36px; font-weight: 700; font-variant-numeric: tabular-nums; }
  form { display: grid; gap: 12px; }
  fieldset { display: grid; gap: 8px; margin: 0; padding: 0; border: 0; }
  legend { padding: 0 0 8px; font-weight: 500; }
  .choice {
    display: flex; align-items: center; gap: 12px; min-height: 56px; padding: 8px 12px;
    border: 1px solid var(--line); border-radius: 8px; cursor: pointer;
  }
  .choice input { width: 20px; height: 20px; margin: 0; accent-color: var(--brand); }
  .choice span span { display: block; font-weight: 400; }
  select {
    height: 44px; padding: 0 12px; border: 1px solid var(--line); border-radius: 8px;
    background: var(--surface); color: var(--ink); font: inherit; font-size: 16px;
  }
  button:not(.main-action) {
    min-height: 44px; padding: 0 16px; border: 1px solid var(--line); border-radius: 8px;
    background: none; color: var(--ink); font: inherit; font-weight: 500; cursor: pointer;
  }
  button:not(.main-action):hover { background: var(--hover); }
  ul { margin: 0; padding: 0; list-style: none; }
  li { display: flex; align-items: center; gap: 12px; min-height: 56px; padding: 8px 16px; border-top: 1px solid var(--line); }
  li:first-child { border-top: 0; }
  li > :nth-last-child(1) { margin-left: auto; text-align: right; font-variant-numeric: tabular-nums; }
  .notice { padding: 12px 16px; border: 1px solid; border-radius: 8px; }
  .good { color: var(--brand); }
  .bad { color: var(--bad); }
`;
