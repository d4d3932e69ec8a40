import { escapeHtml, pageStyle } from "../../pages";
import type { Listing, ListingPlace } from "./listings";
import { getPicturePath, MARKETPLACE_PATH } from "./paths";

export const formatPesos = (amount: number) => `$\u00a0${amount.toLocaleString("es-CO")}`;

export const statusLabels: Record<Listing["status"], string> = {
  active: "Activa",
  paused: "Pausada",
  under_review: "En revisión",
  closed: "Cerrada",
};

export const writePicture = ({ picture }: Pick<ListingPlace, "picture">, size: number) =>
  picture ? `<img src="${getPicturePath(picture)}" alt="" width="${size}" height="${size}">` : "";

export function writeNotice(text: string, tone: "good" | "bad" = "bad"): string {
  return text && `<p class="notice ${tone}" role="${tone === "bad" ? "alert" : "status"}">${escapeHtml(text)}</p>`;
}

/** The content is markup. */
export function writePage(title: string, content: string): string {
  return `<!doctype html>
<html lang="es">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${escapeHtml(title)} - Mercado Libre de prueba</title>
<style>${pageStyle}${STYLE}</style>
</head>
<body>
<header><a href="${MARKETPLACE_PATH}">Mercado Libre de prueba</a>
<span class="muted">En este equipo ocupa el lugar del verdadero: aquí no se mueve dinero.</span></header>
<main>
<h1>${escapeHtml(title)}</h1>
${content}
</main>
</body>
</html>`;
}

const STYLE = `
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
