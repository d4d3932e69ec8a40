/*
 * Runs `describeCatalogStatus` on a table of changes to one published, current and online catalog.
 * Cases that combine two states check which goes first: publishing and a block both win over a
 * pause, and a pause wins over unpublished changes.
 */
import { expect, test } from "vitest";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { type CatalogPublication, describeCatalogStatus } from "./catalogStatus";

/**
 * At this hour it is 5 March in every zone from UTC-12 to UTC+8, so the expected date holds there.
 */
const catalogPublishedAt = "2026-03-05T15:00:00.000Z";
const progress = { phase: "upload", percent: 80, message: "Subiendo el catálogo..." } as const;

test.each<{ says: string; store?: Partial<StoreRecord>; publication?: Partial<CatalogPublication>; text: RegExp }>([
  { says: "Al día", text: /^Tus clientes ven lo publicado el 5\/03\/2026/ },
  { says: "Publicado", publication: { isOutdated: undefined }, text: /^Tus clientes ven lo publicado/ },
  { says: "Sin publicar", store: { catalogPublishedAt: undefined }, text: /todavía no ven el catálogo/ },
  { says: "Con cambios sin publicar", publication: { isOutdated: true }, text: /^Tus clientes ven lo publicado/ },
  {
    says: "Con cambios sin publicar",
    publication: { isOutdated: true, isOnline: false },
    text: /cuando vuelva la conexión/,
  },
  { says: "Sin conexión", publication: { isOnline: false }, text: /^Tus clientes ven lo publicado/ },
  { says: "En pausa", store: { catalogPaused: true }, publication: { isOutdated: true }, text: /mantenimiento/ },
  { says: "Bloqueado", store: { catalogPaused: true, catalogStatus: "blocked" }, text: /no pueden ver el catálogo/ },
  {
    says: "Publicando",
    store: { catalogPaused: true },
    publication: { isPublishing: true, progress },
    text: /^Subiendo el catálogo/,
  },
])("what buyers see is told: $says", ({ says, store, publication, text }) => {
  // The spread comes last and also copies an explicit undefined. That is how `isOutdated:
  // undefined` replaces false and leads to "Publicado" instead of "Al día".
  const known = { isPublishing: false, progress: null, isOutdated: false, isOnline: true, ...publication };
  const status = describeCatalogStatus({ id: "s1", catalogPublishedAt, ...store }, known, false);
  expect(status.label).toBe(says);
  expect(status.text).toMatch(text);
});
