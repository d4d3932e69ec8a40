import { expect, test, vi } from "vitest";
import { click, find } from "../../../ui/controls/testing/testPage";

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
  expect(find("dd").textContent).toBe("Catalogo basico publico");
  click(find("#premium-store-public-enabled"));
  expect(page.form.premiumStoreEnabled).toBe(true);
  expect(find("dd").textContent).toBe("Premium activa");
  click(find("#premium-store-public-enabled"));
  expect(unsaved).toEqual([true, false]);
  window.removeEventListener("quorvi:store-settings-premium-dirty", note);
});
