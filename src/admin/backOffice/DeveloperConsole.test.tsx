/*
 * Tests who gets into the console, what a refresh reports, and when the support inbox is read. The
 * environment and the module mocks are set up first and the console is imported last, because it
 * must be loaded with them in place. The mocks are shared by the tests, so each one sets the
 * result of a refresh that it needs.
 */
import { expect, test, vi } from "vitest";
import { click, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";

vi.stubEnv("VITE_DEVELOPER_EMAILS", "sofia@quorvi.test");
vi.stubEnv("VITE_LOCAL_BACKEND_URL", "http://127.0.0.1:9");
const refresh = vi.fn();
// Only the refresh is replaced; the module's other exports stay real.
vi.doMock(import("./accountDirectory"), async (load) => ({ ...(await load()), refreshDeveloperDirectory: refresh }));
const inbox = { loadSupportInbox: vi.fn(), refreshSupportInbox: vi.fn() };
vi.doMock(import("./support/inboxThread"), async (load) => ({ ...(await load()), ...inbox }));
/**
 * A static import would be hoisted above the mocks, and vi.doMock affects only the imports that
 * come after it.
 */
const { DeveloperConsole } = await import("./DeveloperConsole");
const show = prepareTestPage();

function open(email: string) {
  const showNotification = vi.fn();
  const accounts = [{ uid: "marta", email: "marta@quorvi.test", storeId: "s1", storeName: "Dulces Marta" }];
  show(
    <DeveloperConsole
      user={{ uid: "someone", email }}
      directory={{ accounts, state: "ready" }}
      answerSupportRequests={() => () => {}}
      showNotification={showNotification}
      setConfirmDialog={() => {}}
    />,
  );
  return showNotification;
}

// The directory does contain an account here, so the exact match of the page's text proves that
// nothing of it leaks into the notice.
test("only the makers see accounts", () => {
  open("marta@quorvi.test");
  expect(document.body.textContent).toBe("Panel disponible solo para el desarrollador.");
  expect(refresh).not.toHaveBeenCalled();
});

test.each([
  { isReached: true, told: ["Panel developer actualizado"] },
  { isReached: false, told: ["No se pudo actualizar el panel developer", "error"] },
])("a refresh says how it went: $told", async ({ isReached, told }) => {
  if (isReached) refresh.mockResolvedValue([]);
  else refresh.mockRejectedValue(new Error("Sin conexión a internet."));
  // The capital S differs from the configured address, so this also checks that the case of an
  // email doesn't matter.
  const showNotification = open("Sofia@quorvi.test");
  click(findButton("Actualizar cuentas"));
  await vi.waitFor(() => expect(showNotification).toHaveBeenCalledExactlyOnceWith(...told));
  // The listed accounts must survive a refresh, also one that failed.
  expect(document.body.textContent).toContain("Dulces Marta");
});

test("who waits for an answer is known at once, and again as soon as the network is back", () => {
  refresh.mockResolvedValue([]);
  open("sofia@quorvi.test");
  expect(inbox.loadSupportInbox).toHaveBeenCalled();
  expect(inbox.refreshSupportInbox).not.toHaveBeenCalled();
  window.dispatchEvent(new Event("online"));
  expect(inbox.refreshSupportInbox).toHaveBeenCalledOnce();
});
