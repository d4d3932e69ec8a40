/*
 * Checks that a link to the store's chat is held back even when a portal puts it outside the
 * frame's element, and that a link of the question itself is followed.
 */
import { act } from "react";
import { createPortal } from "react-dom";
import { expect, test } from "vitest";
import { find, prepareTestPage } from "../../ui/controls/testing/testPage";
import { CatalogContactsDialog } from "./CatalogContactsDialog";

const show = prepareTestPage();
const CHAT = "https://wa.me/573001234567";

/** Clicks the link, and returns whether the browser would follow it. */
const follow = (link: HTMLElement) =>
  act(async () => link.dispatchEvent(new MouseEvent("click", { bubbles: true, cancelable: true })));

test("a link in a window over the page asks whom to write to as well, and the answer leads there", async () => {
  // Two contacts are the fewest for which the dialog asks.
  const contacts = ["3001234567", "3109876543"].map((phone) => ({
    id: phone,
    name: phone,
    phone,
    url: `https://wa.me/57${phone}`,
  }));
  // React passes events up the component tree, so the dialog's capture handler sees clicks on this
  // link in the body.
  const link = createPortal(
    <a id="in-window" href={CHAT}>
      Hablar con la tienda
    </a>,
    document.body,
  );
  show(
    <CatalogContactsDialog contacts={contacts} contactUrl={CHAT} contactMessage="">
      {link}
    </CatalogContactsDialog>,
  );
  // `dispatchEvent` returns false once a handler calls `preventDefault`.
  expect(await follow(find("#in-window"))).toBe(false);
  // The code of the window is loaded when it opens.
  await act(async () => void (await import("./ContactPicker")));
  const chat = find("[data-public-catalog-contact-picker] a");
  expect(await follow(chat)).toBe(true);
});
