/** What the backend's own pages share: people see them where a real project shows those of outside services. */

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
