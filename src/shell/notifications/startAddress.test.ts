// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from "vitest";

// takeStartAddress works once per loaded module, so each test needs a fresh copy as well as empty
// storage.
beforeEach(() => {
  localStorage.clear();
  vi.resetModules();
});

/**
 * Both modules are imported after the reset, so they belong to the same fresh set. The address
 * must be in place before takeStartAddress reads it.
 */
async function openPage(address: string, state: object | null = null): Promise<{ waits: string; shown: string }> {
  history.replaceState(state, "", address);
  const { takeStartAddress } = await import("./startAddress");
  const { readPendingNotificationNavigation } = await import("../../core/startup/notificationIntent");
  takeStartAddress();
  const { pathname, search } = window.location;
  return { waits: readPendingNotificationNavigation()?.route ?? "", shown: pathname + search };
}

const NOTICE = "/?open=orders&threadId=o1";
const CHANNELS = "/?open=admin&section=marketplaces";

// For "/login?open=inventory" the page name is queued and then removed from the address, as only
// "/" needs "open=app". The "section" of the channels address makes it count as asked for, despite
// the history state that the application wrote. The chat address is queued but stays as it is.
test.each([
  { address: NOTICE, waits: NOTICE, shown: "/?open=app" },
  { address: "/login?open=inventory", waits: "/login?open=inventory", shown: "/login" },
  { address: "/?open=app&source=pwa", waits: "", shown: "/?open=app&source=pwa" },
  { address: "/?open=orders", state: { quorviInternalStack: ["pos"] }, waits: "", shown: "/?open=orders" },
  { address: CHANNELS, state: { quorviInternalStack: ["pos", "admin"] }, waits: CHANNELS, shown: "/?open=app" },
  {
    address: "/?source=chat_pwa&open=chats",
    waits: "/?source=chat_pwa&open=chats",
    shown: "/?source=chat_pwa&open=chats",
  },
  { address: "/login", waits: "", shown: "/login" },
  { address: "/?open=orders&reload=5", waits: "/?open=orders&reload=5", shown: "/?open=app&reload=5" },
])("a page opened at $address leaves '$waits' to be followed", async ({ address, state, waits, shown }) => {
  expect(await openPage(address, state)).toEqual({ waits, shown });
});

test("a tapped notice isn't forgotten for the name of a page, but for another notice", async () => {
  await openPage(NOTICE);
  // Acts as a reload: the module may take an address again, while the waiting notice is still
  // there.
  vi.resetModules();
  // "open=inventory" names no subject, so it gives way to the notice. The threadId in the next
  // address is a subject and replaces it.
  expect(await openPage("/?open=inventory&source=pwa")).toMatchObject({ waits: NOTICE });
  vi.resetModules();
  expect(await openPage("/?open=orders&threadId=o2")).toMatchObject({ waits: "/?open=orders&threadId=o2" });
});
