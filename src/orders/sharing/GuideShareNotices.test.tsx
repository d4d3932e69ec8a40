/*
 * Plays through the notices about a guide that becomes a picture, from its preparation to the
 * opened chat. The tasks are started directly in the store that the component follows, and the
 * outcome is read from the page's text and the notifications. Both the task and the newest copy
 * live outside the component, so the task is cleared before each test, and the first two tests set
 * up the copy themselves.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import type { GuideImage } from "../../shipping/guideImages/guideImage";
import { clearGuideShareTask, startGuideShareTask } from "../../shipping/guideImages/guideShareTasks";
import { findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { copyImage } from "../../ui/images/copyImage";
import { GuideShareNotices } from "./GuideShareNotices";
import { orderGuideTexts } from "./guideSharing";

const show = prepareTestPage();
const store = { activeStoreId: "shop", shippingOwnerUid: "owner" };
const guide: GuideImage = {
  image: Promise.resolve({ blob: new Blob(["PNG"]), base64Content: "", mimeType: "image/png" }),
  filename: "guia.png",
  copied: false,
};
const showNotification = vi.fn();

/**
 * The task is for guide 240 throughout, so another number here makes an order whose guide was
 * replaced.
 */
function open(guideNumber = "240") {
  const orders = [{ id: "o1", customerName: "Eva", customerPhone: "300 123 4567", shipping: { guideNumber } }];
  show(
    <GuideShareNotices
      store={store}
      showNotification={showNotification}
      texts={orderGuideTexts}
      customers={[]}
      findOrder={(orderId) => orders.find(({ id }) => id === orderId)}
    />,
  );
}

/**
 * Runs within act, so that what the task changes is drawn before the test reads the page.
 */
const prepare = (work: () => Promise<GuideImage>, orderId = "o1") =>
  act(async () => startGuideShareTask(store, { orderId, guideReference: "240" }, work));
const readPage = () => document.body.textContent;

beforeEach(() => {
  act(() => clearGuideShareTask(store));
  showNotification.mockClear();
});

test("while one guide is prepared, another order can't get it", async () => {
  open();
  // The work stays pending until the test calls finish, which leaves time for the second order to
  // ask.
  let finish = (_: GuideImage) => {};
  await prepare(() => new Promise((resolve) => (finish = resolve)));
  expect(readPage()).toContain("Preparando guía en segundo plano");
  const prepareOther = vi.fn();
  await prepare(prepareOther, "o2");
  expect(prepareOther).not.toHaveBeenCalled();
  // The flag copied isn't enough for the notice to say so: the guide must also be the newest
  // picture copied.
  await copyImage(guide);
  await act(async () => finish({ ...guide, copied: true }));
  expect(readPage()).toContain("Guia copiada al portapapeles");
  expect(readPage()).toContain("Lista para enviar a Eva.");
});

test("a guide that was copied before another picture has to be copied again", async () => {
  await copyImage(guide);
  // This copy takes the guide's place, so the notice has to offer copying despite copied being
  // true.
  await copyImage({ image: Promise.resolve(await guide.image), filename: "pedido.png" });
  open();
  await prepare(async () => ({ ...guide, copied: true }));
  expect(readPage()).toContain("Guía lista para compartir");
  findButton("Copiar imagen");
});

test("a guide that can't be copied is saved, and no chat opens without it", async () => {
  const saved: string[] = [];
  // Saving a file and opening a chat can both end in a click on a link. A link without a filename
  // is recorded by its address, so the list with "guia.png" alone also proves that no chat was
  // opened.
  vi.spyOn(HTMLAnchorElement.prototype, "click").mockImplementation(function (this: HTMLAnchorElement) {
    saved.push(this.download || this.href);
  });
  URL.createObjectURL = () => "blob:guide";
  open();
  await prepare(async () => guide);
  await act(async () => findButton("Enviar comprobante por WhatsApp al cliente").click());
  expect(saved).toEqual(["guia.png"]);
  expect(showNotification).toHaveBeenLastCalledWith("Guía guardada para adjuntarla al cliente.", "success");
  expect(readPage()).toContain("Guía lista para compartir");
});

test("where the copying leaves no window to open, as in Safari, a second press opens the chat", async () => {
  // With this class and a write that succeeds, copying works here, while window.open returns null
  // as if the browser had blocked it.
  vi.stubGlobal("ClipboardItem", class {});
  Object.assign(navigator, { clipboard: { write: async () => {} } });
  vi.spyOn(window, "open").mockReturnValue(null);
  const opened = vi.spyOn(HTMLAnchorElement.prototype, "click").mockImplementation(() => {});
  open();
  await prepare(async () => guide);
  const send = () => act(async () => findButton("Enviar comprobante por WhatsApp al cliente").click());
  // The first press copies the picture and opens nothing. The second finds it copied, has nothing
  // to wait for and opens the chat through a link; the notice then closes.
  await send();
  expect(opened).not.toHaveBeenCalled();
  expect(showNotification).toHaveBeenLastCalledWith(
    "La imagen quedó copiada. Toca Enviar otra vez para abrir el chat.",
  );
  expect(readPage()).toContain("Guia copiada al portapapeles");
  await send();
  expect(opened).toHaveBeenCalledOnce();
  expect(readPage()).not.toContain("Guia copiada");
});

// The failure is told once, the replaced guide not at all. Without a number, open falls back to
// 240, so the first case has a matching order.
test.each([
  { text: "a failure is told, and can be tried again", work: () => Promise.reject(new Error("offline")), told: 1 },
  { text: "the picture of a guide that was replaced is forgotten", work: async () => guide, number: "241", told: 0 },
])("$text", async ({ work, number, told }) => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  open(number);
  await prepare(work);
  expect(readPage()).not.toContain("Guía lista");
  expect(showNotification).toHaveBeenCalledTimes(told);
  // With the matching number back, a task that was merely hidden would show up again. It has to be
  // gone.
  open("240");
  expect(readPage()).not.toContain("Guía lista");
});
