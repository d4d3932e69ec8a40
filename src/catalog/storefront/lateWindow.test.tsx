/*
 * Checks that going back while a window's code is loading closes only the window.
 */
import { expect, test, vi } from "vitest";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { lateWindow } from "./lateWindow";

const show = prepareTestPage();

test("back closes a window without an address also while its code is loading", async () => {
  history.pushState(null, "", "/catalogo/la-esquina");
  // This promise never settles, so the placeholder stays and must handle the step back itself.
  const Contacts = lateWindow(() => new Promise<never>(() => {}), { hasAddress: false });
  const close = vi.fn();
  show(<Contacts onClose={close} />);
  await Promise.resolve();
  history.back();
  await expect.poll(() => close.mock.calls.length).toBe(1);
  expect(location.pathname).toBe("/catalogo/la-esquina");
});
