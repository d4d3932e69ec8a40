/*
 * Builds the shared pieces of the marketplace's HTML pages: amounts, status labels, pictures,
 * notices and the frame around the content.
 */
import { escapeHtml, writeServicePage } from "../../pages";
import type { Listing, ListingPlace } from "./listings";
import { getPicturePath, MARKETPLACE_PATH } from "./paths";

/**
 * The no-break space keeps sign and amount on one line: 12500 becomes "$ 12.500".
 */
export const formatPesos = (amount: number) => `$\u00a0${amount.toLocaleString("es-CO")}`;

export const statusLabels: Record<Listing["status"], string> = {
  active: "Activa",
  paused: "Pausada",
  under_review: "En revisión",
  closed: "Cerrada",
};

export const writePicture = ({ picture }: Pick<ListingPlace, "picture">, size: number) =>
  picture ? `<img src="${getPicturePath(picture)}" alt="" width="${size}" height="${size}">` : "";

/**
 * An empty text gives an empty string, not an empty box, so the result of `readRefusal` can be
 * passed in directly.
 */
export function writeNotice(text: string, tone: "good" | "bad" = "bad"): string {
  return text && `<p class="notice ${tone}" role="${tone === "bad" ? "alert" : "status"}">${escapeHtml(text)}</p>`;
}

/** Writes a whole page. `content` is HTML and isn't escaped. */
export const writePage = (title: string, content: string): string =>
  writeServicePage(
    {
      name: "Mercado Libre de prueba",
      path: MARKETPLACE_PATH,
      note: "En este equipo ocupa el lugar del verdadero: aquí no se mueve dinero.",
    },
    title,
    content,
  );
