// @vitest-environment jsdom
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { resolveCatalogOfflineStorageLimit } from "../offlineStorageLimit";
import { applyPublicCatalogManifest } from "./applyCatalogManifest";
import { buildPublicCatalogManifest } from "./catalogManifest";
import { buildCatalogOfflinePlan, requestCatalogOfflinePreparation } from "./offlinePlan";

/**
 * The two origins stand for the two ways to reach a catalog: by a path on the shared host, or on a
 * host of the store's own. Ids, start addresses and offline files all depend on which one it is.
 */
const SITE = "https://quorvi.localhost";
const STORE = "https://la-esquina.quorvi.localhost";

// Each row's limit names just the fields that matter to it. A limit of -1 falls back to 5 GB,
// while numbers outside the range move to its nearest end: 0.1 becomes 0.25 and 500 becomes 100. A
// gigabyte counts as 1024³ bytes, so 2 GB are 2,147,483,648 bytes.
test.each([
  { settings: {}, limit: { unlimited: false, limitGb: 5 } },
  { settings: { catalogOfflineStorageLimitGb: -1 }, limit: { limitGb: 5 } },
  { settings: { offlineStorageLimitGb: "0.1" }, limit: { limitGb: 0.25 } },
  { settings: { publicCatalogOfflineStorageLimitGb: 500 }, limit: { limitGb: 100 } },
  { settings: { settings: { catalogOfflineStorageLimitGb: 2 } }, limit: { limitGb: 2, limitBytes: 2_147_483_648 } },
  // An emptied setting counts as set, so the other one isn't used.
  {
    settings: { offlineStorageLimitGb: "", settings: { catalogOfflineStorageLimitGb: 2 } },
    limit: { limitGb: 5 },
  },
  { settings: { offlineStorageUnlimited: " Ilimitado " }, limit: { unlimited: true } },
  { settings: { catalogOfflineStorageUnlimited: false, offlineStorageUnlimited: true }, limit: { unlimited: false } },
])("$settings allow a catalog's photos $limit", ({ settings, limit }) => {
  expect(resolveCatalogOfflineStorageLimit(settings)).toMatchObject(limit);
});

describe("an installed catalog", () => {
  // The ñ, the query of the logo and the lower-case colour are there on purpose: the manifest must
  // simplify the first in its id, keep the second and write the third in capitals.
  const catalog = { storeName: "La Esquina ñ", storeLogo: "/logo.png?v=2", primaryColor: "#aabbcc" };
  // The default path has a part after the store's, "mayorista", which must not get into the start
  // address.
  const build = (changes: object, origin = SITE, routePath = "/catalogo/la-esquina/mayorista") =>
    buildPublicCatalogManifest({ catalog: { ...catalog, ...changes }, routePath, origin });

  test("has the store's name, colour and logo, and opens its home", () => {
    // The id comes from the name ("la-esquina-n"), but the start address keeps the spelling of the
    // route ("la-esquina"). Because this compares the whole manifest, a new field has to be added
    // here too.
    expect(build({})).toEqual({
      name: "La Esquina ñ",
      short_name: "La Esquina ñ",
      description: "Catálogo público de La Esquina ñ",
      lang: "es",
      id: "/catalog/la-esquina-n",
      start_url: `${SITE}/catalogo/la-esquina`,
      scope: `${SITE}/catalogo/la-esquina`,
      display: "standalone",
      prefer_related_applications: false,
      background_color: "#FFFFFF",
      theme_color: "#AABBCC",
      icons: ["192x192", "512x512"].map((sizes) => ({ src: `${SITE}/logo.png?v=2`, sizes, purpose: "any" })),
    });
  });

  // These manifests are built while the tests are being collected, so an error in build stops the
  // file's collection instead of failing a single row.
  test.each([
    { when: "the store has its own host", manifest: build({}, STORE), has: { id: "/", start_url: "/", scope: "/" } },
    {
      when: "opened from a product",
      manifest: build({}, SITE, "/la-esquina/pan"),
      has: { start_url: `${SITE}/catalog/la-esquina-n` },
    },
    {
      when: "the accent is no colour",
      manifest: build({ catalogAccentColor: "red" }),
      has: { theme_color: "#111827" },
    },
    { when: "it has no name", manifest: build({ storeName: " " }), has: { name: "Catálogo", id: "/catalog/catalogo" } },
    {
      when: "the logo has no address",
      manifest: build({ storeLogo: "data:image/png;base64,AA" }),
      has: { icons: [{ src: `${SITE}/catalog-store-icon.svg`, purpose: "any" }, { purpose: "any maskable" }] },
    },
  ])("when $when, has $has", ({ manifest, has }) => {
    expect(manifest).toMatchObject(has);
  });
});

describe("while a catalog is shown", () => {
  // These are three kinds of icon links. The second has no type, which later shows whether its
  // icon was replaced.
  const head = `<link rel="icon" href="/a.png" type="image/png"><link rel="shortcut icon" href="/b.ico">
    <link rel="apple-touch-icon" href="/c.png">`;
  // Logo's src setter replaces this function, so that a test decides when the image has loaded.
  let drawLogo = () => {};

  beforeEach(() => {
    // Fresh markup for each test, since applying a manifest changes the head.
    document.head.innerHTML = head;
    // jsdom has no object URLs and no canvas drawing, so both get the smallest replacements that
    // the code can run on.
    URL.createObjectURL = () => "blob:manifest";
    URL.revokeObjectURL = vi.fn();
    const pen = { beginPath() {}, roundRect() {}, clip() {}, drawImage() {} };
    HTMLCanvasElement.prototype.getContext = (() => pen) as never;
    HTMLCanvasElement.prototype.toDataURL = () => "data:image/png;base64,AA";
    class Logo {
      onload = () => {};
      set src(_: string) {
        // The handler is looked up when drawLogo is called, so it may be set before or after src.
        drawLogo = () => this.onload();
      }
    }
    vi.stubGlobal("Image", Logo);
  });
  afterEach(() => {
    // This puts back Image alone. The members of URL and of the canvas are plain assignments,
    // which beforeEach makes anew.
    vi.unstubAllGlobals();
  });

  // The texts are copies, so later changes to the elements don't alter a list that was read
  // before. Line breaks between the links are not elements and don't count.
  const readHead = () => [...document.head.children].map(({ outerHTML }) => outerHTML);

  test("the page has the store's manifest, name and icon, and afterwards its own again", async () => {
    const before = readHead();
    const restore = applyPublicCatalogManifest({ catalog: { storeName: "La Esquina" } });
    // The manifest and the name are there at once, before the logo has loaded.
    expect(document.querySelector('link[rel="manifest"]')?.getAttribute("href")).toBe("blob:manifest");
    expect(document.querySelector("meta")?.content).toBe("La Esquina");
    drawLogo();
    // The selector looks for "icon" as a whole word, so it finds "shortcut icon" but not
    // "apple-touch-icon". At first the types are "image/png" and an empty text.
    const icons = () => [...document.querySelectorAll<HTMLLinkElement>('link[rel~="icon"]')].map(({ type }) => type);
    // The icon is drawn in promises that settle after drawLogo has returned, so the test has to
    // ask repeatedly.
    await expect.poll(icons).toEqual(["image/png", "image/png"]);
    restore();
    // The page had no manifest of its own, so it now offers the shop's application.
    expect(readHead()).toEqual([...before, '<link rel="manifest" href="/manifest.webmanifest">']);
    expect(URL.revokeObjectURL).toHaveBeenCalledWith("blob:manifest");
  });

  test("a logo that arrives afterwards changes nothing", async () => {
    const restore = applyPublicCatalogManifest({ catalog: {} });
    restore();
    const restored = readHead();
    drawLogo();
    // A timer runs after the promise callbacks that are already waiting, so a late change would be
    // in the head by now.
    await new Promise((resolve) => setTimeout(resolve));
    expect(readHead()).toEqual(restored);
  });
});

describe("what is kept for when there is no network", () => {
  const shared = { id: "p1", name: "Pan", image: "/pan.jpg" };
  // The photos sit in differently shaped fields. The embedded image and the text in "thumbnails"
  // must not be collected, and "/pan.jpg", which occurs several times, must be listed once.
  const catalog: Record<string, unknown> = {
    id: "la-esquina-uid_1",
    snapshotVersion: "v7",
    products: [{ ...shared, images: ["/pan.jpg", { url: "/pan-2.jpg" }], variants: [{ photo: "/roll.jpg" }] }],
    items: [shared, { name: "Leche", gallery: ["data:image/png;base64,AA", "https://cdn.test/milk.jpg"] }],
    about: { blocks: [{ imageUrl: "/about.jpg", thumbnails: "/no.jpg" }], banner: { title: "Hola" } },
  };
  // The catalog contains itself, so a search for photos that didn't remember where it had been
  // would never end.
  catalog.store = catalog;

  test("are the catalog's pages, its files, and its photos with each product's first before all others", () => {
    // The path "/pan" must not appear in the plan, because the given routePath goes first. That
    // route, "/", is also one of the host's own, yet is listed once.
    const location = new URL(`${STORE}/pan`);
    const address = (path: string) => STORE + path;
    // The folder keeps the id's underscore, whereas catalogKey turns it into a hyphen.
    const snapshots = ["la-esquina", "la-esquina-uid_1"].map((key) => `/__quorvi/catalog-snapshots/${key}/`);
    expect(buildCatalogOfflinePlan({ catalog, routePath: "/", location })).toEqual({
      catalogKey: "la-esquina-uid-1",
      snapshotVersion: "v7",
      routeUrls: ["/", "/manifest.catalog.webmanifest", "/catalog-store-icon.svg"].map(address),
      snapshotUrls: snapshots.flatMap((folder) => [`${folder}catalog.json`, `${folder}manifest.json`]).map(address),
      mediaUrls: [
        address("/pan.jpg"),
        "https://cdn.test/milk.jpg",
        ...["/pan-2.jpg", "/roll.jpg", "/about.jpg"].map(address),
      ],
      requiredMediaUrls: [address("/pan.jpg"), "https://cdn.test/milk.jpg"],
    });
  });

  // The five photos are those of the plan above. In a browser tab the plan is made without media,
  // which leaves none.
  test.each([
    { profile: "installed", photos: 5 },
    { profile: "browser", photos: 0 },
  ])("the worker hears that the catalog is $profile, and of $photos photos", async ({ profile, photos }) => {
    const postMessage = vi.fn();
    const matches = profile === "installed";
    vi.stubGlobal("matchMedia", () => ({ matches }));
    // Without a controller, the message has to go to the active worker of the registration.
    const serviceWorker = { controller: null, ready: Promise.resolve({ active: { postMessage } }) };
    // It must be configurable, or the second row couldn't define it again and the deletion below
    // would fail.
    Object.defineProperty(navigator, "serviceWorker", { configurable: true, value: serviceWorker });
    expect(await requestCatalogOfflinePreparation({ catalog })).toMatchObject({ queued: true, cacheProfile: profile });
    const request = { type: "PREPARE_PUBLIC_CATALOG_OFFLINE", cacheProfile: profile, offlineMediaUnlimited: false };
    expect(postMessage).toHaveBeenCalledWith(expect.objectContaining(request));
    expect(postMessage.mock.calls[0]?.[0].mediaUrls).toHaveLength(photos);

    // This changes the object that navigator already returns. The controller stays null, so no
    // worker is left to ask.
    Object.assign(serviceWorker, { ready: Promise.resolve({ active: null }) });
    const reasons = [await requestCatalogOfflinePreparation({ catalog })];
    Object.assign(serviceWorker, { ready: Promise.reject(new Error("refused")) });
    reasons.push(await requestCatalogOfflinePreparation({ catalog }));
    // jsdom has no service worker of its own, so navigator.serviceWorker is undefined from here
    // on.
    Reflect.deleteProperty(navigator, "serviceWorker");
    reasons.push(await requestCatalogOfflinePreparation({ catalog }));
    expect(reasons.map(({ queued, reason }) => [queued, reason])).toEqual([
      [false, "service-worker-inactive"],
      [false, "service-worker-error"],
      [false, "service-worker-unavailable"],
    ]);
    vi.unstubAllGlobals();
  });
});
