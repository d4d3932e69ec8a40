/*
 * Checks how the two switches of a store decide which channels are open, locked or planned, and
 * which status text follows from that. The channels come from the real list, so the tests also fix
 * its order.
 */
import { expect, test } from "vitest";
import { describeSalesChannelStatus } from "./channelFeeds";
import { findOpenChannel, listSalesChannels, type SalesChannelId } from "./salesChannels";

const ON = { mercadoLibreEnabled: true, googleFeedAllowed: true };
const OFF = { mercadoLibreEnabled: false, googleFeedAllowed: false };

// The availabilities are those of the first three channels, in the order Mercado Libre, Meta,
// Google Merchant. Switched off, Mercado Libre is merely planned, while Google Merchant is locked
// as well.
test.each([
  {
    switches: ON,
    availabilities: ["pilot", "manual_setup", "manual_setup"],
    open: ["mercadolibre", "meta", "google-merchant"],
    locked: [],
  },
  {
    switches: OFF,
    availabilities: ["planned", "manual_setup", "planned"],
    open: ["meta"],
    locked: ["google-merchant"],
  },
])("with $switches these open: $open", ({ switches, availabilities, open, locked }) => {
  const channels = listSalesChannels(switches);
  // The switches don't touch these four, so both cases expect the same ids.
  expect(channels.map(({ id }) => id).slice(3)).toEqual(["tiktok-shop", "amazon", "etsy", "ebay"]);
  expect(channels.slice(0, 3).map(({ availability }) => availability)).toEqual(availabilities);
  expect(channels.filter(({ canOpen }) => canOpen).map(({ id }) => id)).toEqual(open);
  expect(channels.filter(({ isLocked }) => isLocked).map(({ id }) => id)).toEqual(locked);
});

test("nobody is sent to a channel that is off", () => {
  expect(findOpenChannel(listSalesChannels(ON), "mercadolibre")?.name).toBe("Mercado Libre");
  expect(findOpenChannel(listSalesChannels(OFF), "mercadolibre")).toBeUndefined();
  // Amazon is in the list but stays closed even with both switches on.
  expect(findOpenChannel(listSalesChannels(ON), "amazon")).toBeUndefined();
});

/**
 * Noon UTC is still 5 March in time zones from UTC-12 up to, but not including, UTC+12.
 */
const PUBLISHED = { catalogEnabled: true, catalogPublishedAt: "2026-03-05T12:00:00.000Z" };

// The cases follow the order of the checks: locked, closed, catalog off, never published, then the
// counts. A switched-off catalog wins over 2 omitted products. The pattern with the date demands
// exactly one full stop at the end.
test.each<[id: SalesChannelId, store: object, skippedProducts: number, status: RegExp | string]>([
  ["google-merchant", PUBLISHED, 0, /^Acceso bloqueado/],
  ["mercadolibre", PUBLISHED, 0, ""],
  ["amazon", PUBLISHED, 0, ""],
  ["meta", { ...PUBLISHED, catalogEnabled: false }, 2, "Catalogo desactivado: el feed no puede publicarse."],
  ["meta", { catalogEnabled: true }, 2, "Pendiente: publica el catalogo para activar la URL."],
  ["meta", PUBLISHED, 2, "7 listos · 2 requieren revision."],
  ["meta", PUBLISHED, 0, /^7 productos listos · publicado 5\/03\/2026, .+[^.]\.$/],
  ["meta", { catalogEnabled: true, publishedAt: "?" }, 0, "7 productos listos · publicado Sin publicacion registrada."],
])("%s of %o with %i products left out says: %s", (id, store, skippedProducts, status) => {
  // With the switches off, Google Merchant is locked and Mercado Libre closed, which the first two
  // cases rely on.
  const channel = listSalesChannels(OFF).find((one) => one.id === id);
  const summary = { totalProducts: 7 + skippedProducts, publishableProducts: 7, skippedProducts };
  // An id that isn't in the list gives undefined, which matches no expected status, so the case
  // fails.
  expect(channel && describeSalesChannelStatus(channel, { id: "s1", ...store }, summary)).toEqual(
    typeof status === "string" ? status : expect.stringMatching(status),
  );
});
