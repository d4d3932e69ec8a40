import { expect, test, vi } from "vitest";
import { click, find, prepareTestPage } from "../../../ui/controls/testing/testPage";

vi.stubEnv("VITE_PREMIUM_STORE_PILOT_SLUGS", "tienda-sol");
const { readStoreSettings } = await import("../../../admin/settings/storeSettingsForm");
const { OnlineStoreCard } = await import("./OnlineStoreCard");

const show = prepareTestPage();

test("whether a pilot store shows its online store is decided with the next save", () => {
  const store = { id: "S1", name: "Tienda Sol", premiumStoreConfig: { published: true, noindex: false } };
  const saved = readStoreSettings(store, { primaryColor: "", darkModeEnabled: false, textScale: 1 });
  const change = vi.fn();
  const showCard = (premiumStoreEnabled: boolean) => {
    const props = { store, change, values: { ...saved, premiumStoreEnabled } };
    show(<OnlineStoreCard {...(props as unknown as Parameters<typeof OnlineStoreCard>[0])} />);
  };
  const unsaved: boolean[] = [];
  const note = (event: Event) => unsaved.push((event as CustomEvent<{ dirty: boolean }>).detail.dirty);
  window.addEventListener("quorvi:store-settings-premium-dirty", note);

  showCard(false);
  click(find("[aria-expanded=false]"));
  expect(find("dd").textContent).toBe("Catalogo basico publico");
  click(find("#premium-store-public-enabled"));
  expect(change).toHaveBeenCalledWith({ premiumStoreEnabled: true });
  showCard(true);
  expect(find("dd").textContent).toBe("Premium activa");
  showCard(false);
  expect(unsaved).toEqual([true, false]);
  window.removeEventListener("quorvi:store-settings-premium-dirty", note);
});
