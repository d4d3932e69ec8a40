// @vitest-environment jsdom
import { afterEach, expect, test, vi } from "vitest";
import { markRenderDispatched } from "./bootTiming";
import { getRecoveryPath, resolveEntryRoute } from "./entryRoute";

afterEach(() => void vi.useRealTimers());

const home = { pathname: "/", hostname: "quorvi.localhost" };

// Only the bare home address opens the landing page. An `open` without a value doesn't ask for the
// application, but a named one, an invitation, an installed page or a store's subdomain does. Case
// and a closing slash make no difference to the privacy page, while a path below it belongs to the
// application.
test.each([
  { address: home, route: "landing" },
  { address: { ...home, hostname: "www.quorvi.localhost" }, route: "landing" },
  { address: { ...home, hostname: "127.0.0.1" }, route: "landing" },
  { address: { ...home, search: "?open=" }, route: "landing" },
  { address: { ...home, search: "?open=chats" }, route: "app" },
  { address: { ...home, search: "?profileInvite=abc" }, route: "app" },
  { address: { ...home, standalone: true }, route: "app" },
  { address: { ...home, distribution: "unknown" as const }, route: "app" },
  { address: { ...home, hostname: "LaEsquina.quorvi.localhost:5173" }, route: "app" },
  { address: { pathname: "/PRIVACIDAD/" }, route: "privacy" },
  { address: { pathname: "/privacidad/datos" }, route: "app" },
  { address: { pathname: "/beta", distribution: "google_play" as const }, route: "beta" },
  { address: { pathname: "/login" }, route: "app" },
])("$address opens $route", ({ address, route }) => {
  expect(resolveEntryRoute(address)).toBe(route);
});

// A catalog's address isn't kept: recovering from it leads to the root, unlike the sign-in and
// beta pages.
test.each([
  { path: "/login/", recovery: "/login" },
  { path: "/beta", recovery: "/beta" },
  { path: "/catalogo/la-esquina", recovery: "/" },
  { path: "/", recovery: "/" },
])("a recovery from $path returns to $recovery", ({ path, recovery }) => {
  // `getRecoveryPath` takes no argument, so the page's own address is changed, without loading
  // anything.
  history.replaceState(null, "", path);
  expect(getRecoveryPath()).toBe(recovery);
});

test("the start-up screen stays until the first page has been painted", () => {
  // Must come before the call, so that the frame it asks for is a faked one too.
  vi.useFakeTimers();
  document.body.className = "quorvi-booting";
  markRenderDispatched();
  expect(document.body.className).toBe("quorvi-booting");
  vi.advanceTimersToNextFrame();
  expect(document.body.className).toBe("quorvi-booting quorvi-app-mounted");
  // The same 420 ms that `BOOTING_CLASS_MS` holds, counted from the frame and not from the call.
  vi.advanceTimersByTime(420);
  expect(document.body.className).toBe("quorvi-app-mounted");
});
