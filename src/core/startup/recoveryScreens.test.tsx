// @vitest-environment jsdom
import { act, type ComponentType } from "react";
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from "vitest";
import type { DistributionPolicy } from "../native/distributionPolicy";
import { openAndroidShell } from "../native/testing/androidShell";

const initialDistributionPolicy = { distribution: "unknown" } as DistributionPolicy;
/**
 * Both ways of opening a failed screen lead to this mock, so one check of its argument covers the
 * two.
 */
const requestSoftAppRefresh = vi.fn();
/**
 * Calls are recorded and go nowhere: href stays the same after a replace, and a test can go on
 * clicking in the page it has.
 */
const location = { href: "http://localhost/login", assign: vi.fn(), replace: vi.fn(), reload: vi.fn() };
/**
 * loadPage puts a new element here, so helpers read the variable at each call and must not keep
 * the element.
 */
let root = document.createElement("div");

/** What a load of the page starts with: its own modules, and an empty root. */
function loadPage(): void {
  // The helpers import the application's modules inside their functions, after this reset, and so
  // get copies whose module-level state starts afresh. A static import would keep one copy for all
  // tests.
  vi.resetModules();
  root = document.createElement("div");
  root.id = "root";
  document.body.replaceChildren(root);
}

beforeEach(() => {
  // Date.now() stays at 5000 until a test advances the clock, which gives marks such as
  // recovery=5000 a known value.
  vi.useFakeTimers({ now: 5_000 });
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  vi.stubGlobal("location", location);
  vi.stubGlobal("fetch", async () => new Response());
  vi.spyOn(console, "info").mockImplementation(() => {});
  // Storage is emptied here and not in loadPage, so a test can call loadPage again to act out a
  // second load in the same tab.
  localStorage.clear();
  sessionStorage.clear();
  loadPage();
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  // The location mocks and requestSoftAppRefresh are shared by all tests; with their call records
  // kept, the exactly-once checks would count calls of earlier tests.
  vi.clearAllMocks();
});

async function mount(Page: ComponentType<{ distributionPolicy: DistributionPolicy }>): Promise<void> {
  const { mountApplication } = await import("./mountApplication");
  // Awaiting act lets React finish the render and its effects before a test looks at the root.
  await act(async () =>
    mountApplication({ Page, initialDistributionPolicy, recoveryPath: "/login", requestSoftAppRefresh }),
  );
}

/**
 * The component throws whenever React renders it, so the error comes from a screen and not from
 * the start.
 */
async function mountFailing(error: Error): Promise<void> {
  await mount(() => {
    throw error;
  });
}

/**
 * Draws into the root without mounting a page. The callback passes on the same path that mount
 * uses, so both screens can share their expectations.
 */
async function drawPanel(error: Error): Promise<void> {
  const { renderBootstrapFailure } = await import("./bootstrapFailurePanel");
  const onClearLocalData = () => requestSoftAppRefresh("/login");
  renderBootstrapFailure(root, { error, recoveryPath: "/login", onClearLocalData });
}

const labels = () => [...root.querySelectorAll("button")].map(({ textContent }) => textContent);

/**
 * Matches the whole label and searches anew each time: once a click changes the label, the button
 * is found only under the new one.
 */
function button(label: string): HTMLButtonElement {
  const found = [...root.querySelectorAll("button")].find(({ textContent }) => textContent === label);
  if (!found) throw new Error(`No button says "${label}", only ${labels().join(", ")}`);
  return found;
}

/**
 * Lets the promises that a click sets off settle before the next check. A disabled button ignores
 * click().
 */
const click = (label: string) => act(async () => button(label).click());
const pass = (milliseconds: number) => act(() => vi.advanceTimersByTimeAsync(milliseconds));

describe.each([
  { screen: "a start that failed", open: drawPanel },
  { screen: "a screen that failed", open: mountFailing },
])("after $screen", ({ open }) => {
  test("one critical event tells support", async () => {
    const { installClientErrorCapture } = await import("./clientErrors");
    // The cleanup runs even if an assertion fails, so the capture doesn't reach into the next
    // test.
    onTestFinished(installClientErrorCapture());
    await open(new Error("broken"));
    // No module reset lies in between, so this is the logger that received the event. The arrays
    // must also match in length: a second event would fail the test.
    const { getDiagnosticEvents } = await import("../diagnostics/quorviLogger");
    expect(getDiagnosticEvents()).toMatchObject([
      { level: "critical", message: "broken", context: { module: "render" } },
    ]);
  });

  test("a person reads that nothing is lost and finds four ways on", async () => {
    await open(new Error("broken"));
    expect(root.querySelector("h1")?.textContent).toBe("Algo no salió bien en Quorvi.");
    expect(root.textContent).toContain(
      "Tus datos no se han eliminado. Puedes intentar recargar o copiar un reporte técnico para soporte.",
    );
    expect(labels()).toEqual([
      "Recargar Quorvi",
      "Volver al inicio",
      "Copiar reporte técnico",
      "Actualizar Quorvi sin borrar tus datos",
    ]);
    await click("Volver al inicio");
    expect(location.assign).toHaveBeenCalledExactlyOnceWith("/?open=app");
    await click("Actualizar Quorvi sin borrar tus datos");
    expect(requestSoftAppRefresh).toHaveBeenCalledExactlyOnceWith("/login");
  });

  test("reloading runs once and says what it does", async () => {
    await open(new Error("broken"));
    await click("Recargar Quorvi");
    expect(button("Recuperando Quorvi...").disabled).toBe(true);
    expect(root.querySelector("[role=status]")?.textContent).toBe("Buscando actualizacion segura...");
    // This press meets a disabled button, so the address must still have been replaced just once.
    await click("Recuperando Quorvi...");
    expect(location.replace).toHaveBeenCalledExactlyOnceWith("/login?recovery=5000");
  });

  test("copying says how it went, and can be tried again", async () => {
    const writeText = vi.fn(async () => {});
    vi.stubGlobal("navigator", { clipboard: { writeText } });
    await open(new Error("broken"));

    writeText.mockRejectedValueOnce(new Error("refused"));
    await click("Copiar reporte técnico");
    // Five seconds are well past the 1800 ms after which the success label goes: a failure stays
    // readable until the next try.
    await pass(5_000);
    expect(button("No se pudo copiar").disabled).toBe(false);

    // The write stays open until finish is called, so that the state in between can be checked.
    let finish = () => {};
    writeText.mockReturnValueOnce(new Promise((resolve) => (finish = resolve)));
    await click("No se pudo copiar");
    expect(button("Copiando...")).toMatchObject({ disabled: true, ariaBusy: "true" });
    await act(async () => finish());
    expect(button("Reporte copiado")).toMatchObject({ disabled: false, ariaBusy: "false" });
    await pass(1_800);
    expect(labels()).toContain("Copiar reporte técnico");
  });
});

test("a panel drawn again replaces the one before, and shows only what can be done", async () => {
  const { renderBootstrapFailure } = await import("./bootstrapFailurePanel");
  // The first panel isn't disposed of, so the second drawing has to remove it. Without
  // onClearLocalData and with showHomeAction false, two of the four buttons fall away.
  renderBootstrapFailure(root, { error: new Error("first") });
  const dispose = renderBootstrapFailure(root, { error: new Error("second"), showHomeAction: false });
  expect(labels()).toEqual(["Recargar Quorvi", "Copiar reporte técnico"]);
  dispose();
  expect(root.childElementCount).toBe(0);
});

test("a screen whose module is missing reloads the page, and once that was in vain leaves the choice", async () => {
  const error = new TypeError("Failed to fetch dynamically imported module: /assets/Sale.js");
  await mountFailing(error);
  expect(location.replace).toHaveBeenCalledExactlyOnceWith("http://localhost/login?reload=5000");
  expect(button("Recuperando Quorvi...").disabled).toBe(true);
  expect(root.querySelector("[role=status]")?.textContent).toBe("Actualizando el modulo solicitado...");

  // Modules and root are new, but storage and call records carry over: the count of one below
  // means that the second load replaced nothing.
  loadPage();
  await mountFailing(error);
  expect(location.replace).toHaveBeenCalledOnce();
  expect(button("Recargar Quorvi").disabled).toBe(false);
  expect(root.querySelector("[role=status]")).toBeNull();
});

test("the page is drawn at once, and again with the distribution that the Android shell confirms", async () => {
  const getPolicy = { schemaVersion: 1, distribution: "direct", binaryUpdates: "self_hosted_apk", nativeBuild: 7 };
  openAndroidShell({ QuorviDistribution: { getPolicy } });
  await mount(({ distributionPolicy }) => distributionPolicy.distribution);
  expect(root.textContent).toBe("unknown");
  // Advancing by zero still runs timers that are due and lets promises settle, enough for the
  // shell's answer to arrive.
  await pass(0);
  expect(root.textContent).toBe("direct");
});
