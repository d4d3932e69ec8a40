/*
 * Checks which address is shared for a catalog, a form or a product, and what the person is told
 * when sharing isn't possible. Each test replaces the global navigator, with or without a share
 * function, and then calls the sharing methods on a made-up store. Notices and copied texts are
 * collected in lists, so that their order and their absence can be checked too.
 */
import { afterEach, expect, test, vi } from "vitest";
import type { StoreRecord } from "../../core/rules/accountRecords";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { createLinkSharing } from "./shareBuyerLinks";

// The replaced navigator is global and would otherwise still be there in the next test.
afterEach(() => vi.unstubAllGlobals());

const coffee: InventoryProduct = { id: "p1", name: "Café 500 g", stock: 1, price: 9_000 };

const published = { catalogEnabled: true, catalogPublishedAt: "2026-03-05T15:00:00.000Z" };

/**
 * A store that is passed replaces the published default as a whole. So { catalogEnabled: true }
 * alone describes a catalog that has no publication date yet.
 */
function openSharing(store: Partial<StoreRecord> = published, products = [coffee]) {
  const told: string[] = [];
  const copied: string[] = [];
  const sharing = createLinkSharing({
    getStore: () => ({ id: "s1", name: "La Esquina", ...store }),
    getProducts: () => products,
    copyText: async (text) => void copied.push(text),
    showNotification(message, _type, action) {
      told.push(message);
      // Presses the notice's button at once. A link in copied therefore proves that the notice
      // offered to copy it.
      action?.onClick();
    },
  });
  return { told, copied, ...sharing };
}

test("a product's link is shared alone, and nothing is said when somebody changes their mind", async () => {
  // The first share succeeds. The second is rejected with an AbortError, which is how browsers
  // report that the person closed the menu without choosing anything.
  const share = vi.fn().mockResolvedValueOnce(undefined).mockRejectedValueOnce(new DOMException("", "AbortError"));
  vi.stubGlobal("navigator", { share });
  const { told, shareProduct, shareCatalogLink } = openSharing();
  await shareProduct(coffee);
  const url = "https://la-esquina.quorvi.localhost/producto/cafe-500-g";
  expect(share).toHaveBeenCalledWith({ title: "", text: "", url });
  await shareCatalogLink();
  expect(told).toEqual([]);
});

test("what is shared before the first publication can't lead to another store of the same name", async () => {
  const share = vi.fn();
  vi.stubGlobal("navigator", { share });
  const { shareCatalogLink, shareCustomerFormLink, shareProduct } = openSharing({ catalogEnabled: true });
  await shareCatalogLink();
  await shareCustomerFormLink();
  await shareProduct(coffee);
  // Before the first publication, the address carries the store's id, here s1, after its name. The
  // name alone could belong to two stores.
  const address = /^https:\/\/quorvi\.localhost\/(catalogo|cliente)\/la-esquina-.*_s1/;
  expect(share.mock.calls).toEqual(Array(3).fill([expect.objectContaining({ url: expect.stringMatching(address) })]));
});

test("of two products with the same name, each has a link of its own", async () => {
  const share = vi.fn();
  vi.stubGlobal("navigator", { share });
  // Both products would get cafe-500-g from their name, so the second one's link is made from its
  // id instead, in lower case: P2 becomes p2.
  const dearer = { ...coffee, id: "P2", price: 12_000 };
  await openSharing(published, [coffee, dearer]).shareProduct(dearer);
  expect(share).toHaveBeenCalledWith(
    expect.objectContaining({ url: "https://la-esquina.quorvi.localhost/producto/p2" }),
  );
});

test("a device that can't share says what can be done, and what buyers can't open isn't shared", async () => {
  vi.stubGlobal("navigator", {});
  const { told, copied, shareProduct, shareCatalogLink } = openSharing();
  await shareCatalogLink();
  await shareProduct(coffee);
  // Both notices were shown by now, but only the one about the product has a button, so the
  // catalog's link isn't among the copied ones.
  expect(copied).toEqual(["https://la-esquina.quorvi.localhost/producto/cafe-500-g"]);
  await shareProduct({ ...coffee, hiddenCatalogChannels: ["whatsapp"] });
  // This second sharing has a told list of its own, which is why the two lists are joined below.
  const closed = openSharing({ catalogEnabled: false });
  await closed.shareProduct(coffee);
  expect([...told, ...closed.told]).toEqual([
    "Este dispositivo no permite abrir el menu para compartir. Usa Copiar enlace.",
    "Este dispositivo no permite abrir el menu para compartir.",
    "Este producto esta oculto en WhatsApp. Cambia su visibilidad antes de compartirlo.",
    "Activa o publica el catalogo antes de compartir productos.",
  ]);
});
