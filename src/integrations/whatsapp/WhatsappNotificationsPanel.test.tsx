/*
 * Runs the whole panel against a fake client and checks what a person would read, press and be
 * told. `openPanel` renders it with prepared answers and waits for the first reading, and the
 * small helpers then find controls by their visible or accessible names. Each press is followed by
 * a wait, so assertions see the page after the client's answer. The requests are checked on the
 * mocks, and notices are gathered as plain strings.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import { click, find, findButton, insert, prepareTestPage } from "../../ui/controls/testing/testPage";
import { WhatsappNotificationsPanel } from "./WhatsappNotificationsPanel";
import type { WhatsappNotificationsClient } from "./whatsappClient";

const show = prepareTestPage();
/**
 * Reads the whole body rather than one container, so the text of an open dialog counts too.
 */
const readPage = () => document.body.textContent ?? "";
/**
 * An empty asynchronous `act` lets resolved promises and the state updates they cause finish.
 * Without it the assertions would run before the fake answers are rendered.
 */
const settle = () => act(async () => {});
const press = async (name: string) => {
  click(findButton(name));
  await settle();
};
/**
 * Compares only the beginning, because a label may also contain a description, as the switch for
 * "Envíos automáticos" does.
 */
const findCheckbox = (label: string) =>
  [...document.querySelectorAll("label")]
    .find(({ textContent }) => textContent?.startsWith(label))
    ?.querySelector("input") as HTMLInputElement;
/** Chooses an option of a field. The field's accessible name also contains its value. */
const choose = async (field: string, option: string) => {
  click(find(`button[aria-label^="${field}"]`));
  await press(option);
};

const connected = { status: "connected", displayName: "La Esquina", tokenVerified: true, webhookSubscribed: true };
/**
 * Uses an event whose label differs between the modes: "Pedido enviado" for stores and "Pedido en
 * camino" for restaurants.
 */
const describeNotice = (status: string) => ({ id: "n1", eventType: "order_shipped", status, attempts: 1 });

/**
 * Renders the panel with these answers from the cloud. Returns the notices that the person has seen, and the requests.
 */
async function openPanel(
  answers: Partial<Record<keyof WhatsappNotificationsClient, unknown>> = {},
  restaurantMode = false,
) {
  const told: string[] = [];
  // Leaves out `enabled`, so the switch starts off and one click in the editing test turns it on.
  const status = {
    connection: connected,
    preferences: { enabledEvents: { order_created: true } },
    recentNotifications: [],
  };
  // A given `getStatus` replaces the default status as a whole, not field by field. A function is
  // used as the method itself, so that it can throw or look at its request; any other value is
  // wrapped in a function that resolves to it.
  const methods = Object.entries({ getStatus: status, ...answers }).map(
    ([name, value]): [string, ReturnType<typeof vi.fn>] => [
      name,
      vi.fn(typeof value === "function" ? (value as () => unknown) : async () => value),
    ],
  );
  // Holds just the methods that have an answer. A test must therefore list each further method
  // that its actions will call.
  const client = Object.fromEntries(methods);
  show(
    <WhatsappNotificationsPanel
      active
      ownerUid="ana"
      storeId="s1"
      client={client as unknown as WhatsappNotificationsClient}
      showNotification={(message, type) => told.push(`${type}: ${message}`)}
      restaurantMode={restaurantMode}
    />,
  );
  await settle();
  return { told, client };
}

// The status "other" stands for one the panel doesn't know, which must be treated like no
// connection.
test.each([
  {
    status: "connected",
    shown: ["Token y webhooks verificados", "Envíos automáticos"],
    missing: ["Conectar con Meta"],
  },
  { status: "action_required", shown: ["La conexión necesita revisión"], missing: ["Envíos automáticos"] },
  { status: "disconnected", shown: ["Conectar con Meta"], missing: ["Verificar", "Envíos automáticos"] },
  { status: "other", shown: ["Conectar con Meta"], missing: ["Verificar"] },
])("a number that is $status", async ({ status, shown, missing }) => {
  await openPanel({ getStatus: { connection: { ...connected, status } } });
  for (const text of shown) expect(readPage()).toContain(text);
  for (const text of missing) expect(readPage()).not.toContain(text);
});

// The field `says` is taken out of the row and the rest goes into the preferences. The last row
// expects no warning, because its only event has a named template.
test.each([
  { enabledEvents: {}, templates: {}, says: "Todavía no sale ningún aviso" },
  {
    enabledEvents: { order_created: true },
    templates: {},
    says: "Sin plantilla no sale ningún aviso de: Pedido recibido.",
  },
  { enabledEvents: { order_created: true }, templates: { order_created: { name: "recibido" } }, says: "" },
])("notices that are on, with $enabledEvents and $templates, warn '$says'", async ({ says, ...preferences }) => {
  await openPanel({ getStatus: { connection: connected, preferences: { enabled: true, ...preferences } } });
  // Both wordings of the warning contain the phrase in this expression, so its absence excludes
  // the two at once.
  if (says) expect(readPage()).toContain(says);
  else expect(readPage()).not.toMatch(/no sale ningún aviso/);
});

test("what somebody edits stays while they send a test, and is what is saved", async () => {
  const { told, client } = await openPanel({
    testNotification: {},
    // Echoes the preferences it was sent, as a cloud that accepted them would, so the edit stops
    // counting as unsaved.
    savePreferences: async (request: { preferences: object }) => ({ preferences: request.preferences }),
  });
  click(findCheckbox("Envíos automáticos"));
  expect(readPage()).toContain("todavía no rige");
  await press("Enviar prueba");
  insert(find('input[type="tel"]'), "+57 300");
  expect(findButton("Poner prueba en cola").disabled).toBe(true);
  // Continues the earlier text: "57300" and 14 more digits make 19, and the field keeps the first
  // 15, "573001234567890".
  insert(find('input[type="tel"]'), " 123 45678901234");
  click(findCheckbox("Confirmo que controlo"));
  await press("Poner prueba en cola");
  const test = { to: "573001234567890", eventType: "order_created", testConsentAccepted: true };
  // The form gives only the last three fields. The owner and the store are added on the way to the
  // client.
  expect(client.testNotification?.mock.calls).toEqual([[{ ownerUid: "ana", storeId: "s1", ...test }]]);
  expect(document.querySelector('[role="dialog"]')).toBeNull();

  // The switch was never saved before the test was sent, so this would fail if sending replaced
  // the edited preferences.
  expect(findCheckbox("Envíos automáticos").checked).toBe(true);
  await press("Guardar estado");
  expect(readPage()).not.toContain("todavía no rige");
  expect(client.savePreferences?.mock.lastCall).toMatchObject([
    { preferences: { enabled: true, consentRequired: true } },
  ]);
  expect(told).toEqual([
    "success: Prueba puesta en cola. Actualiza el estado en unos segundos.",
    "success: Notificaciones de WhatsApp guardadas.",
  ]);
});

test("a template brings its own language, and stays chosen when it couldn't be saved", async () => {
  // Both records share one name and differ in language and status, so the texts below show which
  // of them is in use.
  const template = (languageCode: string, status: string) => ({
    name: "pedido_listo",
    languageCode,
    status,
    bodyParameterCount: 1,
  });
  const { told } = await openPanel({
    listTemplates: { templates: [template("en_US", "APPROVED"), template("es", "PENDING")] },
    savePreferences: async () => {
      throw new Error("");
    },
  });
  await press("Plantillas (1)");
  await choose("Plantilla de Pedido listo", "pedido_listo");
  expect(readPage()).toContain("APPROVED · 1 var.");
  await choose("Idioma de Pedido listo", "es");
  expect(readPage()).toContain("PENDING · 1 var.");
  click(findCheckbox("Pedido listo"));
  await press("Guardar plantillas");
  expect(told).toEqual(["error: No pudimos guardar la configuración."]);
  // The dialog must stay open after the failed save, or the choice couldn't be sent again.
  expect(findButton("Guardar plantillas")).toBeTruthy();
  await press("Cancelar");
  // There is no recent notice here, so this button is the one in the panel's error message, which
  // reads the status again.
  await press("Reintentar");
  // Counts `order_created` from the status and `order_ready`, which was ticked here and never
  // saved. A new reading mustn't discard that edit.
  expect(findButton("Plantillas (2)")).toBeTruthy();
});

test("a restaurant's notices have their own words, and none is of work to order", async () => {
  const getStatus = {
    connection: connected,
    preferences: { enabledEvents: { custom_order_status_changed: true, order_paid: true } },
    recentNotifications: [describeNotice("rate_limited")],
  };
  const { client } = await openPanel({ getStatus, listTemplates: {}, retryNotification: {} }, true);
  expect(readPage()).toContain("Pedido en camino · Límite alcanzado");
  await press("Reintentar");
  expect(client.retryNotification?.mock.lastCall).toEqual([{ ownerUid: "ana", storeId: "s1", outboxId: "n1" }]);
  await press("Plantillas (1)");
  expect(readPage()).toContain("Meta no devolvió plantillas.");
  // The store has five events, and the restaurant's list drops one.
  expect(document.querySelectorAll('[role="dialog"] li')).toHaveLength(4);
});

test.each([
  { status: "delivered", label: "Entregado" },
  { status: "held_by_meta", label: "held_by_meta" },
])("a notice that is $status can't be sent again", async ({ status, label }) => {
  await openPanel({ getStatus: { connection: connected, recentNotifications: [describeNotice(status)] } });
  expect(readPage()).toContain(`Pedido enviado · ${label}`);
  expect(() => findButton("Reintentar")).toThrow();
});

test("where Meta's signup isn't set up, a notice says so", async () => {
  const { told } = await openPanel({ getStatus: { embeddedSignup: { available: false } } });
  await press("Conectar con Meta");
  expect(told).toEqual(["error: La conexión de Meta todavía no está habilitada en producción."]);
  // The missing setup is told as a notification only, without the panel's error message and its
  // button to try again.
  expect(document.querySelector('[role="alert"]')).toBeNull();
});

test("a first reading that failed can be tried again", async () => {
  // The fake method reads this variable at each call, so changing it later lets the second reading
  // succeed.
  let isReachable = false;
  const { told } = await openPanel({
    getStatus: async () => {
      if (!isReachable) throw new Error("");
      return { connection: connected };
    },
  });
  // The text includes the button's word, because the button is inside the message.
  expect(find('[role="alert"]').textContent).toBe("No pudimos consultar WhatsApp. Reintentar");
  expect(told).toEqual([]);
  isReachable = true;
  await press("Reintentar");
  expect(readPage()).toContain("La Esquina");
});
