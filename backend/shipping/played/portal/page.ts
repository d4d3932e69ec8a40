import type { Database } from "../../../database";
import { escapeHtml } from "../../../pages";

export const PORTAL_PATH = "/sample-carriers";

/** A request by somebody who looks at a page, or sends a form of it. */
export interface Visit {
  database: Database;
  /** The fields of the form. Empty when the page is only opened. */
  form: URLSearchParams;
  /** The email address of the account that is signed in. Empty without one. */
  email: string;
}

export interface PageAnswer {
  html: string;
  /** The id of the session. The browser keeps it and sends it with its next requests. */
  session?: string;
  /** The address that the browser goes to instead of showing this answer. */
  next?: string;
}

export interface PortalPage {
  title: string;
  isForMembers?: boolean;
  open(visit: Visit): PageAnswer | Promise<PageAnswer>;
}

export const formatPesos = (amount: number) => `$\u00a0${Math.round(amount).toLocaleString("es-CO")}`;

export const formatTime = (time: string) =>
  new Date(time).toLocaleString("es-CO", { dateStyle: "medium", timeStyle: "short", timeZone: "America/Bogota" });

export function writeNotice(text: string, tone: "good" | "bad" = "bad"): string {
  return text && `<p class="notice ${tone}" role="${tone === "bad" ? "alert" : "status"}">${escapeHtml(text)}</p>`;
}

/**
 * Writes a table whose cells are texts. If a row has one cell more than there are headings, that cell is HTML, for a
 * button.
 */
export function writeTable(headings: string[], rows: string[][], emptyText: string): string {
  if (rows.length === 0) return `<p class="card empty muted">${escapeHtml(emptyText)}</p>`;
  const head = headings.map((heading) => `<th>${escapeHtml(heading)}</th>`).join("");
  const body = rows.map((cells) => {
    const written = cells.map((cell, index) => {
      const isMarkup = index === headings.length;
      return `<td data-label="${escapeHtml(headings[index] ?? "")}">${isMarkup ? cell : escapeHtml(cell)}</td>`;
    });
    return `<tr>${written.join("")}</tr>`;
  });
  return `<div class="card"><table><thead><tr>${head}</tr></thead><tbody>${body.join("")}</tbody></table></div>`;
}
