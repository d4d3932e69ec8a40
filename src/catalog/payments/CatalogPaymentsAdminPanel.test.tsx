/*
 * Runs the payment panel in a test page against a fake cloud client and checks what a person sees
 * and what gets sent. Most tests are about timing: answers that come after another store was
 * opened, reloads that fail after an operation, and unsaved switches that have to survive both.
 * The rest cover warnings, the question before leaving for Mercado Pago, and people who may only
 * look. Each test opens the panel first and often opens it again with other props, which updates
 * the same page.
 */
import { act, type ComponentProps } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import type { CatalogClient } from "../../core/backend/catalogClient";
import { click, find, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { CatalogPaymentsAdminPanel } from "./CatalogPaymentsAdminPanel";
import { forgetPaymentDraft } from "./paymentDraft";

const show = prepareTestPage();
// The draft lives outside the panel, so switches that one test leaves unsaved would otherwise show
// up in the next.
beforeEach(forgetPaymentDraft);

type Panel = ComponentProps<typeof CatalogPaymentsAdminPanel>;

const wompi = {
  id: "w1",
  provider: "wompi",
  status: "connected",
  enabled: true,
  isDefault: true,
  displayName: "Mi tienda",
};

/**
 * The client has only the methods that a test passes, so calling another one fails. Each call of
 * open lays its changes over the same basic props, not over those of the previous call: after
 * open({ active: false }), a plain open() shows the panel again.
 */
function preparePanel(client: Partial<Record<keyof CatalogClient, unknown>>) {
  // An object, because the panel hands over its save function only once it is rendered. Tests take
  // this object apart from preparePanel before that, and a plain value would stay undefined for
  // them.
  const registered = { save: undefined as Parameters<Panel["onSaveRegistration"]>[0] };
  const notify = vi.fn();
  const ask = vi.fn();
  const props: Panel = {
    active: true,
    ownerUid: "ana",
    storeId: "s1",
    canManage: true,
    restaurantMode: false,
    hasWarehouse: true,
    goods: { products: [], sales: [], onSoldOutChange: async () => true },
    client: client as unknown as CatalogClient,
    showNotification: notify,
    onSaveRegistration: (save) => {
      registered.save = save;
    },
    hasUnsavedSettings: false,
    saveSettings: async () => true,
    setConfirmDialog: ask,
  };
  const open = async (changes: Partial<Panel> = {}) => {
    show(<CatalogPaymentsAdminPanel {...props} {...changes} />);
    // Gives answers that are already resolved the time to arrive and be drawn before the test goes
    // on.
    await act(async () => {});
  };
  return { open, registered, notify, ask };
}

/**
 * Compares only the start of the text, since a label can also hold the description of its switch.
 */
const findSwitch = (label: string) => {
  const found = [...document.querySelectorAll("label")].find(({ textContent }) => textContent?.startsWith(label));
  return found?.querySelector("input") as HTMLInputElement;
};
/**
 * A gateway's card starts with its name and goes on with its description and badge. The button
 * Conectar Mercado Pago doesn't start with the name, so it is never taken for the card.
 */
const openGateway = (name: string) =>
  click(
    [...document.querySelectorAll("button")].find(({ textContent }) => textContent?.startsWith(name)) as HTMLElement,
  );

test("a store's late answer never reaches the next one, whose own settings are saved", async () => {
  // Keeps the function that answers each store's request, so the test decides which answer comes
  // first. A newer request of the same store replaces the older entry.
  const answers: Record<string, (answer: object) => void> = {};
  const getConnections = vi.fn(({ storeId }: { storeId: string }) => {
    return new Promise((resolve) => {
      answers[storeId] = resolve;
    });
  });
  const saveSettings = vi.fn(async () => ({}));
  const { open, registered } = preparePanel({ getConnections, saveSettings });
  await open();
  await open({ storeId: "s2" });
  await act(async () => answers.s2?.({ settings: { whatsappCheckoutEnabled: false } }));
  // The first store answers last and with the checkout on. The switch must stay off, as the second
  // store's own answer left it.
  await act(async () => answers.s1?.({ settings: { checkoutEnabled: true, transferEnabled: true } }));
  expect(findSwitch("Checkout del catalogo").checked).toBe(false);

  click(findSwitch("Transferencia bancaria"));
  let saved: Promise<boolean> | undefined;
  await act(async () => {
    saved = registered.save?.();
  });
  // Saving first asks for the current settings again, and this answers that second request.
  // Without it, the save would wait forever. The expected result joins both sides: transferEnabled
  // comes from the click above and shipping99Enabled from this answer.
  await act(async () => answers.s2?.({ settings: { whatsappCheckoutEnabled: false, shipping99Enabled: true } }));
  await saved;
  expect(saveSettings).toHaveBeenCalledExactlyOnceWith({
    ownerUid: "ana",
    storeId: "s2",
    // The saved settings include what another device has set since.
    settings: expect.objectContaining({
      checkoutEnabled: false,
      whatsappCheckoutEnabled: false,
      transferEnabled: true,
      shipping99Enabled: true,
    }),
  });
});

test("a store whose buyers don't see its account yet can show it to them right there", async () => {
  const settings = { transferEnabled: true };
  // Transfers are on, but the only bank account is disabled. So no payment is ready yet, and there
  // is nothing to warn about until the second store, whose account is enabled.
  const getConnections = vi.fn(async () => ({ settings, bankAccounts: [{ id: "b1", enabled: false }] }));
  const { open } = preparePanel({ getConnections });
  const isWarned = () => document.body.textContent?.includes("Tus clientes aún no ven esta forma de pago.");
  await open();
  expect(isWarned()).toBe(false);
  getConnections.mockResolvedValue({ settings, bankAccounts: [{ id: "b1", enabled: true }] });
  await open({ storeId: "s2" });
  expect(isWarned()).toBe(true);
  click(findButton("Activar"));
  // The warning goes away as soon as the switch is on, without waiting for a save.
  expect([findSwitch("Checkout del catalogo").checked, isWarned()]).toEqual([true, false]);
});

test("a reload that fails after an operation says so, and unsaved switches stay", async () => {
  const getConnections = vi.fn(async () => ({ connections: [wompi] }));
  const { open, notify, registered } = preparePanel({ getConnections, testConnection: async () => ({}) });
  await open();
  click(findSwitch("Checkout del catalogo"));
  // Only the next request fails, which is the reload that follows the operation. The operation
  // itself succeeds, so the person sees both its success notice and the error of the reload.
  getConnections.mockRejectedValueOnce(new Error("Sin respuesta"));
  openGateway("Wompi");
  await act(async () => findButton("Probar").click());
  expect(notify).toHaveBeenCalledWith("Conexion verificada.");
  expect(find("[role=alert]").textContent).toBe("Sin respuesta");
  expect(findSwitch("Checkout del catalogo").checked).toBe(true);

  // The panel is closed for a while, as when another section is open.
  await open({ active: false });
  await open();
  expect(findSwitch("Checkout del catalogo").checked).toBe(true);
  click(findSwitch("Checkout del catalogo"));
  expect(await registered.save?.()).toBe(false);
});

test("a reload that fails while the panel is still loading leaves another try", async () => {
  const getConnections = vi.fn(async () => ({ connections: [wompi] }));
  // Does nothing until the panel calls testConnection, which puts the real function here. The test
  // can then end the operation whenever it wants.
  let finishTest = () => {};
  const testConnection = () =>
    new Promise<void>((resolve) => {
      finishTest = resolve;
    });
  const { open } = preparePanel({ getConnections, testConnection });
  await open();
  openGateway("Wompi");
  click(findButton("Probar"));
  await open({ active: false });
  // This load never answers, so the panel is still loading when the operation from before it was
  // closed comes to its end.
  getConnections.mockImplementationOnce(() => new Promise(() => {}));
  await open();
  // Meant for the reload after the operation. Its failure has to replace the loading screen with
  // the retry button, or the panel would keep waiting for the load that never answers.
  getConnections.mockRejectedValueOnce(new Error("Sin respuesta"));
  await act(async () => finishTest());
  await act(async () => findButton("Reintentar").click());
  // The switch is drawn only once the settings are loaded, so finding it at all shows that the
  // retry worked.
  expect(findSwitch("Checkout del catalogo").checked).toBe(false);
});

test("nobody leaves for Mercado Pago with unsaved settings unasked", async () => {
  // The address doesn't belong to Mercado Pago, so opening it has to end in an error notice. That
  // notice also tells the test whether the panel tried to open the address.
  const connect = vi.fn(async () => ({ authorizationUrl: "https://evil.test/authorization" }));
  const providerAvailability = { mercadopago: { oauthEnabled: true } };
  const { open, ask, notify } = preparePanel({ getConnections: async () => ({ providerAvailability }), connect });
  await open({ hasUnsavedSettings: true, saveSettings: async () => false });
  openGateway("Mercado Pago");
  await act(async () => findButton("Conectar Mercado Pago").click());
  expect(connect).not.toHaveBeenCalled();
  // Does what the dialog's confirm button would do. Since saveSettings gives false here, the
  // connection must not start.
  await ask.mock.lastCall?.[0].action();
  expect(connect).not.toHaveBeenCalled();

  // Nothing is unsaved now, so the button connects without asking. The gateway's dialog is still
  // open, because the store is the same and the panel kept its state.
  await open();
  await act(async () => findButton("Conectar Mercado Pago").click());
  expect(connect).toHaveBeenCalledOnce();
  expect(notify).toHaveBeenCalledExactlyOnceWith("Mercado Pago devolvio una URL de autorizacion invalida.", "error");

  // A late answer must not open Mercado Pago from another store either.
  click(findButton("Conectar Mercado Pago"));
  await open({ storeId: "s2" });
  expect(connect).toHaveBeenCalledTimes(2);
  // The second connect was called, but its answer found another store open. Had the panel still
  // tried to open the address, there would be a second notice.
  expect(notify).toHaveBeenCalledOnce();
});

test("a store that quotes parcels without saying where they leave from learns what is missing", async () => {
  const { open } = preparePanel({ getConnections: async () => ({ settings: { shipping99Enabled: true } }) });
  await open();
  expect(document.body.textContent).not.toContain("Falta la ciudad de tu bodega");
  await open({ hasWarehouse: false });
  expect(find("[role=status]").textContent).toContain("Falta la ciudad de tu bodega");
});

test("who may not manage payments sees them and changes nothing", async () => {
  const { open } = preparePanel({
    getConnections: async () => ({ connections: [wompi], settings: { transferEnabled: true } }),
  });
  await open({ canManage: false });
  expect(findButton("Configurar").disabled).toBe(true);
  openGateway("Wompi");
  const inputs = [...document.querySelectorAll("input")];
  // An empty list would pass the next check as well. This makes sure that there are inputs to look
  // at, and more of them than the panel's own four switches.
  expect(inputs.length).toBeGreaterThan(4);
  expect(inputs.filter(({ disabled }) => !disabled)).toEqual([]);
  for (const name of ["Probar", "Pausar", "Principal", "Desconectar"]) expect(findButton(name).disabled).toBe(true);
});
