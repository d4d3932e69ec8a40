/*
 * Tests the online store's card as it appears on the settings page: the switch, the steps that are
 * left for a design, the shortcut that turns on the catalog and the warning about missing
 * contacts. The tests share one page and open it again with another stored record. `page.form`
 * holds the values as edited, which may differ from that record. The card starts folded, so each
 * test unfolds it before it looks inside.
 */
import { expect, test, vi } from "vitest";
import { click, find, findButton } from "../../../ui/controls/testing/testPage";

// Static imports are evaluated before this line, so a module that reads the variable while it
// loads would miss the value. That is why the page and the card are imported dynamically below it.
vi.stubEnv("VITE_PREMIUM_STORE_PILOT_SLUGS", "tienda-sol");
const { prepareSettingsPage } = await import("../../../admin/settings/testing/settingsPage");
const { OnlineStoreCard } = await import("./OnlineStoreCard");

const page = prepareSettingsPage(OnlineStoreCard);

test("whether a pilot store shows its online store is decided with the next save", () => {
  const unsaved: boolean[] = [];
  const note = (event: Event) => unsaved.push((event as CustomEvent<{ dirty: boolean }>).detail.dirty);
  window.addEventListener("quorvi:store-settings-premium-dirty", note);

  page.open({ premiumStoreConfig: { published: true, noindex: false } });
  click(find("[aria-expanded=false]"));
  // The record has no `enabled` field, so the switch starts off. The store is published without
  // `noindex`, hence the text names the basic catalog and not a draft.
  expect(find("dd").textContent).toBe("Catalogo basico publico");
  click(find("#premium-store-public-enabled"));
  expect(page.form.premiumStoreEnabled).toBe(true);
  expect(find("dd").textContent).toBe("Premium activa");
  click(find("#premium-store-public-enabled"));
  // The first click makes the switch differ from the saved state, which sends true. The second
  // makes them equal again, so the effect's cleanup sends false and the effect itself sends
  // nothing more.
  expect(unsaved).toEqual([true, false]);
  window.removeEventListener("quorvi:store-settings-premium-dirty", note);
});

test("a design is made over the page, and the owner reads what is left to do until buyers see it", () => {
  const onDesignStore = vi.fn();
  // The design was published on 5 March and the catalog on 1 March, so buyers still lack the
  // design. Once the catalog's date is 6 March, nothing is left to do and the steps disappear.
  const publishedAt = "2026-03-05T12:00:00.000Z";
  const published = { builder: { publish: { status: "published", publishedAt } } };
  const store = { premiumStoreConfig: published, catalogEnabled: true, catalogPublishedAt: "2026-03-01T12:00:00.000Z" };
  const openCard = (record: object, changes = {}) => {
    page.open(record, { onDesignStore, ...changes });
    click(find("[aria-expanded=false]"));
    return document.querySelector("[role=status]")?.textContent ?? "";
  };
  expect(openCard(store)).toContain("Publica el catálogo.");
  click(findButton("Diseñar tienda web premium"));
  expect(onDesignStore).toHaveBeenCalledOnce();
  expect(openCard({ ...store, catalogPublishedAt: "2026-03-06T12:00:00.000Z" })).toBe("");

  const draft = { builder: { publish: { status: "draft", publishedAt: "" } }, publishedDesign: "{}" };
  // Here only the form holds the draft, while the record still has the published design. So the
  // owner has to save first and then publish in the designer.
  const values = { ...page.form, premiumStoreConfig: draft };
  expect(openCard(store, { values })).toContain("Pulsa «Guardar cambios».Para que lo vean");
  // Now the draft is saved too, and only the step in the designer remains. The button to the
  // catalog is missing because there is nothing to publish there yet.
  const saved = { ...store, premiumStoreConfig: draft, catalogPublishedAt: "2026-03-06T12:00:00.000Z" };
  expect(openCard(saved)).toContain("abre el diseño y pulsa «Publicar».Es un borrador");
  expect(() => findButton("Ir al catálogo")).toThrow();
});

test("whoever publishes a first design without a catalog switches that on there", () => {
  const publish = { status: "published", publishedAt: "2026-03-05T12:00:00.000Z" };
  page.open({ premiumStoreConfig: { builder: { publish } }, catalogEnabled: false });
  click(find("[aria-expanded=false]"));
  expect(findButton("Abrir sitio publico").disabled).toBe(true);
  click(findButton("Activar el catálogo"));
  // Turning the catalog on also fills in the message for buyers. The pattern accepts any text that
  // isn't empty.
  expect(page.form).toMatchObject({ catalogEnabled: true, catalogContactMessage: expect.stringMatching(/./) });
  // The step to activate the catalog is gone, but the stored record still has it turned off. So
  // saving comes first, and the button to the catalog has to wait for it.
  expect(find("[role=status] ol").textContent).toBe("Pulsa «Guardar cambios».Publica el catálogo.");
  expect(() => findButton("Ir al catálogo")).toThrow();
});

test.each([
  { contact: {}, isTold: true },
  { contact: { catalogContactPhones: [{ id: "c1", name: "Ventas", phone: "573001234567" }] }, isTold: false },
  { contact: { catalogWhatsapp: "https://wa.me/message/K3XABCDEF" }, isTold: false },
])("an online store to which nobody can write says so to its owner: $contact", ({ contact, isTold }) => {
  page.open({
    catalogEnabled: true,
    premiumStoreConfig: { enabled: true, published: true, noindex: false },
    ...contact,
  });
  click(find("[aria-expanded=false]"));
  expect(document.body.textContent?.includes("Los compradores aún no pueden escribirte")).toBe(isTold);
});
