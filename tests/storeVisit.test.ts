/*
 * Follows one buyer's visit from a link with a campaign source to the owner's figures, and then
 * repeats it offline. The till stays open beside the phone, because the figures are read there
 * after the buyer has opened a product. Requests to the advertising network are caught on the
 * phone's context and collected in a list, which must stay empty until the buyer agrees. The
 * catalog has to be fully stored on the phone before its network is cut.
 */
import { expect } from "vitest";
import { ONE_STEP, PHONE, test } from "./browserTest";
import { listenForCatalogPreparation, waitForCatalogPreparation } from "./catalogPreparation";
import { createPublisher } from "./createPublisher";
import { openOwnerCloud } from "./ownerCloud";
import { publishCatalog } from "./publishCatalog";
import { getCatalogPath } from "./storeAddress";

test("a buyer's visit counts in the shop's figures, tells advertisers only what they allow, and works again without a network", async ({
  openTill,
  openDevice,
}) => {
  const owner = await createPublisher("store-visit@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  const catalogMarketingIntegrations = { googleAdsTagId: "AW-123456789" };
  await cloud.write("stores", "la-esquina", { catalogEnabled: true, catalogMarketingIntegrations });
  const till = await openTill(owner);
  await publishCatalog(till);

  // The second visit has no network, so the page has to come from a service worker, which must be
  // allowed here.
  const phone = await openDevice({ ...PHONE, serviceWorkers: "allow" });
  // Simulates a catalog that was opened from the home screen, since photos are only stored for installed ones.
  await phone.addInitScript(() => Object.assign(navigator, { standalone: true }));
  // Set up before the first page exists, so that the preparation can't finish unnoticed.
  await listenForCatalogPreparation(phone);
  const toldNetworks: string[] = [];
  // Notes the request and answers it with an empty script, so the test never reaches the real
  // network.
  await phone.route(/googletagmanager/, (route) => {
    toldNetworks.push(route.request().url());
    return route.fulfill({ body: "" });
  });
  const buyer = await phone.newPage();
  const address = getCatalogPath(owner);
  await buyer.goto(`${address}?utm_source=instagram`);
  const question = buyer.getByRole("dialog", { name: "Preferencias de medición" });
  await question.waitFor();
  expect(toldNetworks).toEqual([]);
  await question.getByRole("button", { name: "Permitir medición" }).tap();
  await question.waitFor({ state: "hidden" });
  await expect.poll(() => toldNetworks).toEqual(["https://www.googletagmanager.com/gtag/js?id=AW-123456789"]);
  const { totalMediaCount, cachedMediaCount } = await waitForCatalogPreparation(buyer);
  expect(totalMediaCount).toBeGreaterThan(0);
  // Every photo must be stored, and the check above rules out the case where 0 of 0 would pass.
  expect(cachedMediaCount).toBe(totalMediaCount);

  const openProduct = () => buyer.getByRole("link", { name: "Aceite de girasol 900 ml" }).first().tap();
  const product = buyer.getByRole("dialog", { name: "Aceite de girasol 900 ml" });
  // The wait begins before the tap, since a quick response could otherwise be missed.
  const telling = buyer.waitForResponse(/catalogAnalyticsRecordEvent/);
  await openProduct();
  await product.waitFor();
  await telling;
  const readAddress = () => buyer.locator("link[rel=canonical]").getAttribute("href");
  await expect.poll(readAddress, ONE_STEP).toMatch(/\/producto\/aceite-de-girasol-900-ml$/);
  await till.getByRole("button", { name: "Consultar métricas" }).click();
  const metrics = till.getByRole("dialog", { name: "Métricas del catálogo" });
  // The figures don't have to be there at once, so each round asks for them again. The row's name
  // must end in 1, which means that one opening of the product was counted once.
  await expect
    .poll(async () => {
      await metrics.getByRole("button", { name: "Actualizar métricas" }).click();
      return metrics.getByRole("row", { name: /Aceite de girasol 900 ml.* 1$/ }).count();
    }, ONE_STEP)
    .toBe(1);
  // The visit came with utm_source=instagram, and the figures count it under this heading.
  await metrics
    .getByRole("listitem")
    .filter({ hasText: /^Meta Ads 1$/ })
    .waitFor();

  await phone.setOffline(true);
  await buyer.goto(address);
  await openProduct();
  await product.waitFor();
  // Runs in the page, so it can't use anything from the test around it. A photo that failed to
  // load also counts as complete, and its width of 0 gives it away.
  const listMissingPhotos = () =>
    [...document.images].filter(({ complete, naturalWidth }) => !complete || naturalWidth === 0).map(({ src }) => src);
  await expect.poll(() => buyer.evaluate(listMissingPhotos), ONE_STEP).toEqual([]);
});
