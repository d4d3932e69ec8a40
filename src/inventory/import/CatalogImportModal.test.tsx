/*
 * Plays through the review of a catalog import on a rendered dialog: an address is analysed,
 * products are included or left out, and the chosen ones go on as drafts. The shell around the
 * dialog is made of test doubles, so the tests read the buttons, the warnings and the calls that
 * the dialog makes.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { click, find, findButton, insert, prepareTestPage } from "../../ui/controls/testing/testPage";
import CatalogImportModal from "./CatalogImportModal";
import type { CatalogImportReviewItem } from "./importResult";
import { createImportShell, foundProduct, PHOTO, PHOTO_CONTENT } from "./testing/otherShop";

const show = prepareTestPage();
/**
 * The tea has the same name as a product found in the first test, which makes that one a product
 * the store has already.
 */
const inventory = [{ id: "te", name: "Té", stock: 1, price: 5_000 }];

beforeEach(() => {
  // The wait in openReview counts the stored entries, so one left by an earlier test would end it
  // too soon or spoil the count.
  localStorage.clear();
  Element.prototype.scrollIntoView = () => {};
  vi.stubGlobal("matchMedia", () => ({ matches: false, addEventListener() {}, removeEventListener() {} }));
});

async function openReview(found: CatalogImportReviewItem[]) {
  const shell = createImportShell(found);
  show(<CatalogImportModal {...shell} isOpen inventory={inventory} />);
  insert(find<HTMLInputElement>("#catalog-import-address"), "otra.co");
  click(findButton("Analizar lote de 200"));
  // Looking for a missing button throws. The button to close must be away during the analysis and
  // back once the result is stored.
  expect(() => findButton("Cerrar")).toThrow();
  // Waiting inside act lets React apply the updates that arrive in the meantime.
  await act(() => vi.waitFor(() => expect(localStorage).toHaveLength(1)));
  findButton("Cerrar");
  return shell;
}

test("what the store has already is taken only by somebody who says so, or gives it its photos", async () => {
  const tea = foundProduct("Té", { images: [PHOTO, "https://otra.co/gone.png"] });
  const { onMergeProductImages, showNotification } = await openReview([tea, foundProduct("Pan")]);
  onMergeProductImages.mockResolvedValue({ addedCount: 1, skippedCount: 0 });
  // Just the bread counts at first. The tea joins after it is included and marked as a separate
  // product.
  findButton("Continuar con 1");
  click(findButton("Incluir producto"));
  click(findButton("Crear como producto aparte"));
  findButton("Continuar con 2");
  click(findButton("Excluir producto"));
  click(findButton("Incluir producto"));
  await act(async () => {
    findButton("Combinar solo las fotos").click();
    await vi.waitFor(() => expect(showNotification).toHaveBeenCalled());
  });
  // Merged photos settle the tea: it can't be included any more, and the count falls back to 1.
  expect(findButton("Incluir producto").disabled).toBe(true);
  const merged = { productId: "te", productName: "Té", images: [PHOTO_CONTENT] };
  expect(onMergeProductImages).toHaveBeenCalledWith(merged);
  // The store reports one photo added and none skipped. The one not added is the second address,
  // whose content never reached the call above.
  expect(showNotification).toHaveBeenCalledWith("1 foto añadida a Té. 1 no se añadieron.", "success");
  findButton("Continuar con 1");
});

test("each product says what somebody should look at", async () => {
  await openReview([
    foundProduct("Pan", { priceConflicts: [500, 1_500], variantConflicts: ["Grande"], requiresReview: true }),
    foundProduct("Leche", { addons: [{ name: "Miel" }] }),
    foundProduct("Queso", { requiresReview: true }),
  ]);
  const warnings = [...document.querySelectorAll("article li")].map(({ textContent }) => textContent);
  // The bread gives the first two entries, the milk the next two and the cheese the last. The
  // bread requires a review as well, but its specific warnings stand without the general one.
  expect(warnings).toEqual([
    "Precios distintos en la fuente. Se encontraron $ 500 y $ 1.500. Confirma el precio correcto en el formulario de Inventario.",
    "Variables con datos contradictorios. Grande. Revisa sus nombres y precios en el formulario de Inventario.",
    "Opcionales sin precio confirmado. Miel. Asigna su valor en el formulario de Inventario.",
    "Miel$ 0",
    expect.stringMatching(/^Informacion util pendiente de confirmar\./),
  ]);
});

test("what has no price starts left out, and goes on once somebody has typed it", async () => {
  const { onPrepareDrafts, showNotification } = await openReview([
    foundProduct("Pan"),
    foundProduct("Torta por encargo", { price: 0 }),
  ]);
  // A price of 0 counts as missing, so just the bread is chosen.
  findButton("Continuar con 1");
  expect(find("article li").textContent).toMatch(
    /^Sin precio\. La fuente no lo muestra, y Quorvi lo dejó sin seleccionar/,
  );
  click(findButton("Incluir producto"));
  // Including a product without a price is allowed, but going on is refused: the message names it
  // by its position, and no drafts are prepared.
  click(findButton("Continuar con 2"));
  expect(showNotification).toHaveBeenCalledWith("Revisa nombre y precio de los productos seleccionados.", "error");
  expect(find("[role=alert]").textContent).toBe("Sin nombre o precio: Producto 2.");
  expect(onPrepareDrafts).not.toHaveBeenCalled();
  // This input is the price of the cake, as the number in the drafts below shows.
  insert(find<HTMLInputElement>("article input"), "45000");
  await act(async () => {
    findButton("Continuar con 2").click();
    await vi.waitFor(() => expect(onPrepareDrafts).toHaveBeenCalled());
  });
  // The empty object accepts any first product, so the bread just has to be there, while the typed
  // text must arrive as a number.
  expect(onPrepareDrafts.mock.lastCall?.[0]).toMatchObject([{}, { name: "Torta por encargo", price: 45_000 }]);
});
