/*
 * Opens the site and the application, mostly under bad conditions: scripts that are aborted or
 * held back, no network, servers that answer with errors or not at all, and sessions that have run
 * out. A test typically sets up a route or cuts the network, loads the page, and waits for what a
 * person would then read or press. Order matters here, since a route must be in place before the
 * requests it should catch. Before a test works without a network, it waits for the service worker
 * if the page has to be loaded again.
 */
import type { Page } from "playwright-core";
import { expect, inject } from "vitest";
import { ONE_STEP, test } from "./browserTest";
import { leaveSession } from "./cloudSession";
import { addToCart } from "./counterPage";
import { createOwner, openStore, signIn } from "./signIn";

/** Not the whole address, since the store adds its own page to it a moment later. */
const RELOADED = /\breload=\d/;

test.for([
  { address: "/", heading: /negocio/i, title: "Quorvi | App para administrar negocios, inventario y finanzas" },
  { address: "/privacidad", heading: /privacidad/i, title: "Política de privacidad | Quorvi" },
  { address: "/beta", heading: /quorvi/i, title: "Programa Beta | Quorvi" },
])("$address opens its public page without the application", async ({ address, heading, title }, { openDevice }) => {
  const page = await (await openDevice()).newPage();
  await page.goto(address);
  await page.getByRole("heading", { level: 1, name: heading }).waitFor();
  await expect.poll(() => page.title()).toBe(title);
  // Looks for the names with which the application's own script files begin. The heading and title
  // have been awaited by now, so the page has had its chance to ask for them.
  expect(await loadedFiles(page)).not.toMatch(/App-|common-|react-/);
});

test("the home page prints whole, also what nobody has scrolled to", async ({ openDevice }) => {
  // Asks for motion explicitly, because the test needs the parts that stay hidden until somebody
  // scrolls to them.
  const page = await (await openDevice({ reducedMotion: "no-preference" })).newPage();
  await page.goto("/");
  const last = page.locator("[data-reveal]").last();
  const readOpacity = () => last.evaluate((part) => getComputedStyle(part).opacity);
  // The last part must be invisible first, or the check in print would prove nothing. In print it
  // is read once, without polling, since a printout doesn't wait for an animation.
  await expect.poll(readOpacity).toBe("0");
  await page.emulateMedia({ media: "print" });
  expect(await readOpacity()).toBe("1");
});

test("the privacy policy leads to the licences of what the site passes on", async ({ openDevice }) => {
  const page = await (await openDevice()).newPage();
  await page.goto("/privacidad");
  await page.getByRole("link", { name: /licencias/i }).click();
  await page.getByText(/^react-dom, react/).click();
  await page.getByText("Copyright (c) Meta Platforms").waitFor();
  await page.getByText("tesseract-core").waitFor();
});

test("when the application can't start, a report tells support what happened, also before a reload", async ({
  openDevice,
}) => {
  // The test reads the report back from the clipboard, which the browser allows only with these
  // permissions.
  const device = await openDevice({ permissions: ["clipboard-read", "clipboard-write"] });
  const page = await device.newPage();
  await page.route(/\/assets\/App-/, (route) => route.abort());
  await page.goto("/login");
  await page.getByRole("heading", { name: "Algo no salió bien en Quorvi." }).waitFor();
  // This error is logged before the reload and looked for after it, so the report has to keep it
  // across page loads. Its e-mail address must come out as "[redacted-email]".
  await page.evaluate(() => console.error("No llegó el correo a ana@tienda.co"));
  await page.reload();
  await page.getByRole("button", { name: "Copiar reporte técnico" }).click();
  await page.getByRole("button", { name: "Reporte copiado" }).waitFor();
  const report = await page.evaluate(() => navigator.clipboard.readText());
  expect(report).toContain("No llegó el correo a [redacted-email]");
  expect(report).not.toContain("ana@tienda.co");

  await page.unroute(/\/assets\/App-/);
  await page.getByRole("button", { name: "Recargar Quorvi" }).click();
  await page.getByRole("button", { name: "Iniciar con Google" }).waitFor();
  expect(page.url()).toMatch(/\/login\?recovery=\d+$/);
});

test("a screen whose code doesn't arrive is asked for once more, and then there is a way out", async ({ page }) => {
  // Set before signing in, because the screen is asked for right afterwards.
  await page.route(/\/assets\/MainLayout-/, (route) => route.abort());
  await signIn(page, await createOwner("missing-screen@quorvi.test"));
  await page.getByText("Tus datos no se han eliminado.").waitFor();
  // The new address shows that the page has loaded itself once more. The route still aborts the
  // file then, so the second attempt fails too.
  await page.waitForURL(RELOADED);
  // Waits until the button can be pressed, so that the list below is read from the finished
  // screen.
  await page.getByRole("button", { name: "Recargar Quorvi" }).and(page.locator(":enabled")).waitFor();
  expect(await page.getByRole("button").allTextContents()).toEqual([
    "Recargar Quorvi",
    "Volver al inicio",
    "Copiar reporte técnico",
    "Actualizar Quorvi sin borrar tus datos",
  ]);
  await page.unrouteAll();
  await page.getByRole("button", { name: "Actualizar Quorvi sin borrar tus datos" }).click();
  await openStore(page).waitFor();
});

test("a window or a page whose code doesn't arrive leaves the sale as it is, and opens when the line is back", async ({
  openTill,
}) => {
  const page = await openTill(await createOwner("missing-window@quorvi.test"));
  await addToCart(page, "Pan campesino", 2);
  await page.route(/\/assets\/PromotionCampaignsEditor-/, (route) => route.abort());
  const openCampaigns = async () => {
    await page.getByRole("button", { name: "Mas acciones de venta" }).click();
    await page.getByRole("menuitem", { name: "Campañas y descuentos" }).click();
  };
  await openCampaigns();
  const notice = page.getByRole("dialog", { name: "No se pudo abrir" });
  await notice.getByRole("button", { name: "Cerrar" }).last().click();
  await notice.waitFor({ state: "hidden" });
  // Opens the window again while its code is still blocked, so that the notice has to appear a
  // second time and not just once per page.
  await openCampaigns();
  await notice.waitFor();
  await page.unrouteAll();
  await notice.getByRole("button", { name: "Reintentar" }).click();
  await page.getByRole("dialog", { name: "Campañas y descuentos" }).getByRole("button", { name: "Cerrar" }).click();
  // Now a whole page is asked for instead of a window. The button "Procesar" must still be there
  // after the notice is closed.
  await page.context().setOffline(true);
  await page.getByRole("button", { name: "Administración" }).click();
  await notice.getByRole("button", { name: "Cerrar" }).last().click();
  await page.getByRole("button", { name: "Procesar" }).waitFor();
  // A reload would have left its mark in the address. Without one, the page that holds the sale
  // has stayed open the whole time.
  expect(page.url()).not.toMatch(RELOADED);
});

test("after a screen's code didn't arrive, the store still opens without a network", async ({ openDevice }) => {
  const device = await openDevice({ serviceWorkers: "allow" });
  // The route belongs to the whole device, because a route of the page wouldn't see what the
  // service worker fetches itself.
  await device.route(/\/assets\/AdminTab-/, (route) => route.abort());
  const page = await device.newPage();
  await page.goto("/login");
  await page.evaluate(() => navigator.serviceWorker.ready);
  await signIn(page, await createOwner("lost-screen@quorvi.test"));
  await openStore(page).waitFor();
  await page.getByRole("button", { name: "Administración" }).click();
  // The page reloads by itself if the site answers within seconds. On a busy machine somebody has to try again.
  const retry = page.getByRole("button", { name: "Reintentar" });
  // Each round of the poll tries the button for up to five seconds and ignores it if it isn't
  // there. It then returns the address, so the poll ends whether the page reloaded by itself or
  // after a click.
  const reload = async () => {
    await retry.click({ timeout: 5_000 }).catch(() => {});
    return page.url();
  };
  await expect.poll(reload, ONE_STEP).toMatch(RELOADED);
  await openStore(page).waitFor();
  // The reloaded page must have its service worker ready before the network goes, since the next
  // load depends on it.
  await page.evaluate(() => navigator.serviceWorker.ready);
  await device.setOffline(true);
  await page.reload();
  await openStore(page).waitFor();
});

test("a store opens as it was left, on a line that takes everything and answers nothing", async ({ page }) => {
  await signIn(page, await createOwner("dead-line@quorvi.test"));
  await openStore(page).waitFor();
  // The handler neither answers nor aborts, so requests to the backend hang instead of failing.
  // The store can't wait for an error before it opens from what it has kept.
  await page.route(`${inject("backendUrl")}/**`, () => {});
  await page.reload();
  await openStore(page).waitFor();
});

test("a sign-in service that is overloaded while the till opens signs nobody out", async ({ openTill }) => {
  const page = await openTill(await createOwner("overload@quorvi.test"));
  const json = { error: { code: 503, message: "The service is currently unavailable." } };
  // Without this header the browser would hide the answer from the page, which would then see a
  // failed connection instead of status 503.
  const overload = { status: 503, headers: { "access-control-allow-origin": "*" }, json };
  const asked = page.waitForRequest(/accounts:lookup/);
  await page.route(/accounts:lookup|securetoken/, (route) => route.fulfill(overload));
  await page.reload();
  // Makes sure that the page has really asked the overloaded service. Otherwise the sale below
  // could succeed before the trouble begins.
  await asked;
  await addToCart(page, "Agua 600 ml", 1);
});

test("after somebody has set a till's clock right, it opens for its owner on the next day too", async ({
  openDevice,
}) => {
  const owner = await createOwner("right-clock@quorvi.test");
  // Opens a new device with a session that expired 20 hours ago. What prepare does happens before
  // the page loads, so its route also catches the first request for a new pass.
  const openWithOldPass = async (prepare: (page: Page) => Promise<unknown> = async () => {}) => {
    const device = await openDevice();
    await leaveSession(device, owner, { expiredMs: 20 * 3_600_000 });
    const page = await device.newPage();
    await prepare(page);
    await page.goto("/login");
    return page;
  };
  await addToCart(await openWithOldPass(), "Agua 600 ml", 1);
  // Whose session the service has ended gets no other pass, and is out.
  const json = { error: { code: 400, message: "TOKEN_EXPIRED" } };
  const ended = { status: 400, headers: { "access-control-allow-origin": "*" }, json };
  const page = await openWithOldPass((page) => page.route(/securetoken/, (route) => route.fulfill(ended)));
  await page.getByRole("button", { name: "Iniciar con Google" }).waitFor();
});

test("on a slow connection a catalog says that it is loading, then that it still is, then offers to try again", async ({
  openDevice,
}) => {
  const page = await (await openDevice()).newPage();
  // Takes over the page's timers before it loads, so that the 12 seconds below pass at once.
  await page.clock.install();
  let failModule = () => {};
  // Holds back every script until failModule is called, and only then aborts it. The test thus
  // decides when slow loading turns into failure.
  const failure = new Promise<void>((resolve) => {
    failModule = resolve;
  });
  await page.route(/\/assets\/.*\.js/, async (route) => {
    await failure;
    await route.abort();
  });
  // Waits only for the page's first bytes, because its load can't finish while the scripts are
  // held back.
  await page.goto("/catalogo/la-esquina", { waitUntil: "commit" });
  await page.getByText("Cargando catalogo...").waitFor();
  await page.clock.runFor(12_000);
  await page.getByText("Seguimos cargando el catalogo...").waitFor();

  failModule();
  await page.getByText("No pudimos abrir este sitio.").waitFor();
  // Lets another 12 seconds pass after the failure, to show that the offer to try again remains
  // and is the only button.
  await page.clock.runFor(12_000);
  expect(await page.getByRole("button").allTextContents()).toEqual(["Reintentar"]);
  await page.unrouteAll();
  await page.getByRole("button", { name: "Reintentar" }).click();
  await page.waitForURL(/\/catalogo\/la-esquina\?reload=\d+$/);
});

test("a catalog whose line is lost right after the page has come says so, and opens when it is back", async ({
  openDevice,
}) => {
  const page = await (await openDevice()).newPage();
  // The page itself arrives and only its scripts are lost. The catalog doesn't exist, so the last
  // message shows that the application has started and got as far as looking for it.
  await page.route(/\.js/, (route) => route.abort());
  await page.goto("/catalogo/no-existe");
  await page.getByText("No pudimos abrir este sitio.").waitFor();
  await page.unrouteAll();
  await page.getByRole("button", { name: "Reintentar" }).click();
  await page.getByText("Catalogo no disponible.").waitFor();
});

test("whoever opened the application once opens it without a network too, and on a line that answers nothing", async ({
  openDevice,
}) => {
  const device = await openDevice({ serviceWorkers: "allow" });
  const page = await device.newPage();
  await page.goto("/login");
  await page.evaluate(() => navigator.serviceWorker.ready);
  const content = await page.locator("main").innerText();
  await device.setOffline(true);
  await page.reload();
  await expect.poll(() => page.locator("main").innerText()).toBe(content);
  // Gives true for any answer, even an error status, and false if the request fails. It confirms
  // that the page above really opened without a network.
  const hasNetwork = () => fetch("/login-version.json").then(Boolean, () => false);
  expect(await page.evaluate(hasNetwork)).toBe(false);

  await device.setOffline(false);
  const unanswered: string[] = [];
  // Notes the path of each request and leaves it without an answer. Finding "/login" among them
  // shows that the page did ask the network and opened all the same.
  await device.route("**", (route) => void unanswered.push(new URL(route.request().url()).pathname));
  await page.reload({ waitUntil: "commit" });
  await expect.poll(() => page.locator("main").innerText()).toBe(content);
  expect(unanswered).toContain("/login");
});

/**
 * Lists the addresses of what the page has loaded so far, one on each line. The page's own
 * document isn't among them.
 */
function loadedFiles(page: Page): Promise<string> {
  return page.evaluate(() =>
    performance
      .getEntriesByType("resource")
      .map(({ name }) => name)
      .join("\n"),
  );
}
