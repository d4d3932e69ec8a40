import { expect, test, vi } from "vitest";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { CatalogPanel } from "./CatalogPanel";
import type { CatalogPanelProps } from "./catalogPanelProps";

vi.mock("../../core/backend/backendClients", () => ({ catalogClient: {} }));

const show = prepareTestPage();
const ASK_TO_PUBLISH = "Publica el catálogo para usar este enlace";

/** Opens the page of a catalog with changes that buyers don't see yet. */
function openPanel(catalogPublishedAt: string, restaurantMode = false) {
  const props = {
    store: { id: "s1", name: "La Esquina", catalogEnabled: true, catalogPublishedAt },
    restaurantMode,
    canManageCatalog: true,
    publication: { isPublishing: false, progress: null, isOutdated: true, isOnline: true },
    inventory: [],
    shell: {},
  };
  show(<CatalogPanel {...(props as unknown as CatalogPanelProps)} />);
  return [...document.querySelectorAll("button")].map(({ textContent }) => textContent);
}

test("a catalog is published before it can be outdated, and before its form's link can be sent", () => {
  expect(openPanel("", true)).toContain("Publicar menú");
  expect(openPanel("")).toEqual(expect.arrayContaining(["Publicar", "Editar formulario"]));
  expect(openPanel("")).not.toContain("Copiar Formulario");
  expect(document.body.textContent).toContain(ASK_TO_PUBLISH);

  const publishedAt = "2026-03-05T15:00:00.000Z";
  expect(openPanel(publishedAt, true)).toContain("Menú por actualizar");
  expect(openPanel(publishedAt)).toEqual(expect.arrayContaining(["Pendiente actualizar", "Copiar Formulario"]));
  expect(document.body.textContent).not.toContain(ASK_TO_PUBLISH);
});
