/*
 * Mounts the page services in a test page with a fake service worker and a fake fetch, then checks
 * what leaves the page. The first test follows a visit and a product view through the buyer's
 * consent to the advertising queue and to the store's own statistics. The second counts the
 * messages to the worker and plays the worker's replies back to the page.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { QuorviLanguageProvider } from "../../../core/preferences/QuorviLanguageProvider";
import { PUBLIC_CATALOG_READY } from "../../../core/runtime/workerMessages";
import { click, findButton, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { resolveCatalogModes } from "../../catalogModes";
import { toStorefrontCatalog } from "../../snapshot/storefrontCatalog";
import { createProducts } from "../testing/products";
import CatalogPageServices from "./CatalogPageServices";

const show = prepareTestPage();
const worker = { postMessage: vi.fn() };
/**
 * Being an event target, this can dispatch the worker's messages to the listener of the offline
 * notice. The controller and the ready registration lead to the same spy, so either way of posting
 * is counted.
 */
const workers = Object.assign(new EventTarget(), { controller: worker, ready: Promise.resolve({ active: worker }) });
const send = vi.fn(async (_address: string, _request: RequestInit) => Response.json({ result: {} }));

const publish = (snapshotVersion: string) =>
  toStorefrontCatalog({
    catalogId: "sol-ana_sol",
    snapshotVersion,
    store: { name: "Sol" } as never,
    settings: { catalogMarketingIntegrations: { googleAdsTagId: "AW-123456789" } } as never,
  });

function open(snapshotVersion: string) {
  const catalog = publish(snapshotVersion);
  const [product] = createProducts({ name: "Pan", price: 2_800 });
  show(
    <QuorviLanguageProvider>
      <CatalogPageServices catalog={catalog} product={product} modes={resolveCatalogModes(catalog, false)} />
    </QuorviLanguageProvider>,
  );
}

beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
  vi.stubGlobal("fetch", send);
  vi.stubGlobal("matchMedia", () => ({ matches: false }));
  Object.defineProperty(navigator, "serviceWorker", { configurable: true, value: workers });
  Object.assign(performance, { getEntriesByType: () => [] });
  Object.assign(URL, { createObjectURL: () => "blob:manifest", revokeObjectURL: () => {} });
});

test("what a buyer saw before allowing it reaches the networks then, and the store's figures once", () => {
  open("1");
  expect(window.dataLayer).toBeUndefined();
  click(findButton("Permitir medición"));
  // Each queue entry is spread into an array and cut to its first two values, the command and its
  // name. The three entries before the events are skipped below.
  const told = (window.dataLayer ?? []).map((call) => [...(call as unknown[])].slice(0, 2));
  expect(told.slice(3)).toEqual([
    ["event", "page_view"],
    ["event", "view_item"],
  ]);
  expect(document.querySelector('[aria-label="Preferencias de medición"]')).toBeNull();
  window.dispatchEvent(new Event("pagehide"));
  // The events repeated after consent are marked as not internal, so a single batch with one visit
  // and one product view is expected.
  const batches = send.mock.calls.map(([, { body }]) => JSON.parse(String(body)).data.events);
  expect(batches).toMatchObject([[{ name: "catalog_visit" }, { name: "product_view", value: 2_800 }]]);
});

test("each publication is kept on the device once, and a full device is told once", async () => {
  for (const version of ["1", "1", "2"]) {
    open(version);
    // For the repeated version this passes at once, because the last message already carries it.
    // Only the count after the loop shows that three openings led to two messages.
    await expect.poll(() => worker.postMessage.mock.lastCall?.[0].snapshotVersion).toBe(version);
  }
  expect(worker.postMessage).toHaveBeenCalledTimes(2);

  const tell = (skippedMediaCount: number) => {
    const data = { type: PUBLIC_CATALOG_READY, limited: true, offlineMediaLimitBytes: 2 ** 31, skippedMediaCount };
    act(() => void workers.dispatchEvent(new MessageEvent("message", { data })));
  };
  const findNotice = () => document.querySelector<HTMLElement>(".quorvi-top-banner");
  tell(3);
  expect(findNotice()?.textContent).toMatch(/^Límite de almacenamiento offline alcanzado\..* ya ocupa 2 GB;/);
  // A click dismisses the notice. The same counts then stay silent, while a skipped count of 4
  // instead of 3 brings it back.
  act(() => findNotice()?.click());
  tell(3);
  expect(findNotice()).toBeNull();
  tell(4);
  expect(findNotice()).not.toBeNull();
});
