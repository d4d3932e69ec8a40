/*
 * Works the cart settings as a user does, through labels, buttons and fields, and checks the
 * form's values and the calls to mocked services. Settings plays the part of the page around the
 * section: it holds the form and merges each change into it. At each render it copies the form to
 * the shared variable values, where the tests read the result.
 */
import { act, useState } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { readStoreSettings } from "../../admin/settings/storeSettingsForm";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { click, find, findButton, insert, prepareTestPage } from "../../ui/controls/testing/testPage";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";
import CartSettingsSection from "./CartSettingsSection";

// The list of places is fetched.
vi.mock("../../shipping/places/useMunicipalities", () => ({
  // An empty list that has finished loading, so no test waits for a request.
  useMunicipalities: () => ({ municipalities: [], isLoading: false, error: "" }),
}));

const show = prepareTestPage();
const showNotification = vi.fn();
const setConfirmDialog = vi.fn<(request: ConfirmRequest) => void>();
const onDisconnectEnvios99Account = vi.fn();
let values: ReturnType<typeof readStoreSettings>;
// The mocks are shared by all tests, so calls from an earlier one would spoil the checks that
// nothing was called.
beforeEach(() => vi.clearAllMocks());

function Settings({ store, restaurantMode }: { store: StoreRecord; restaurantMode: boolean }) {
  // The record is read into the form only when the component mounts; later changes live in the
  // form alone.
  const [form, setForm] = useState(() =>
    readStoreSettings(store, { primaryColor: "", darkModeEnabled: false, textScale: 1 }),
  );
  values = form;
  const change = (patch: object) => setForm({ ...form, ...patch });
  const services = { showNotification, setConfirmDialog, shipping: { onDisconnectEnvios99Account } };
  const props = { values: form, change, store, restaurantMode, askedPart: "", ...services };
  // Only the props that these tests need are given, hence the cast.
  return <CartSettingsSection {...(props as unknown as Parameters<typeof CartSettingsSection>[0])} />;
}

function open(record: Partial<StoreRecord> = {}, restaurantMode = false): void {
  // The record serves as the key, so another record mounts the section anew and its form is read
  // again. With the same key the old form would stay.
  show(<Settings key={JSON.stringify(record)} store={{ id: "s1", ...record }} restaurantMode={restaurantMode} />);
}

const listTitles = () => [...document.querySelectorAll("section")].map((block) => block.getAttribute("aria-label"));

function press(label: string): void {
  const labels = [...document.querySelectorAll("label")];
  // Compares only the beginning, because a label may hold further text after its title.
  const found = labels.find(({ textContent }) => textContent?.startsWith(label));
  if (!found) throw new Error(`Nothing is labelled ${label}`);
  click(found);
}

test("a receipt is printed at once or after a question, never both", () => {
  open({ receiptAutoPrintEnabled: true, receiptAskBeforePrintEnabled: true });
  const readModes = () => [values.receiptAutoPrintEnabled, values.receiptAskBeforePrintEnabled];
  // The record has both switched on, and reading it keeps only the automatic print.
  expect(readModes()).toEqual([true, false]);
  press("Preguntar en cada orden");
  expect(readModes()).toEqual([false, true]);
  press("Imprimir recibos siempre");
  expect(readModes()).toEqual([true, false]);
  press("Imprimir recibos siempre");
  // Switching one off doesn't switch the other on: neither is a valid state.
  expect(readModes()).toEqual([false, false]);
});

test("99Envios is switched on after its notice, and its account removed after a question", () => {
  open({ shipping99Connection: { connected: true } });
  press("Activar envios");
  click(findButton("Cancelar"));
  expect(values.envios99Enabled).toBe(false);
  press("Activar envios");
  // The switch alone changes nothing while the notice is open; only accepting it does.
  expect(values.envios99Enabled).toBe(false);
  click(findButton("Aceptar"));
  expect(values.envios99Enabled).toBe(true);

  click(findButton("Eliminar cuenta de 99Envios"));
  expect(onDisconnectEnvios99Account).not.toHaveBeenCalled();
  // The question is asked by a mock that shows nothing, so the test runs the action of the last
  // request itself, as a yes would.
  setConfirmDialog.mock.lastCall?.[0].action?.();
  expect(onDisconnectEnvios99Account).toHaveBeenCalledOnce();
});

test("99Envios is offered in Colombia alone, and to restaurants nothing of parcels and scanners", () => {
  const carriers = "Proveedores de envio";
  open({ countryCode: "CO" });
  expect(listTitles()).toEqual(expect.arrayContaining([carriers, "99Envios", "Scanner"]));
  open({ countryCode: "EC" });
  expect(listTitles()).toContain(carriers);
  expect(listTitles()).not.toContain("99Envios");
  open({ businessType: "restaurant" }, true);
  // Compared as a whole list, so a block that is added for restaurants, or a changed order, fails
  // here.
  expect(listTitles()).toEqual(["Comprobantes", "Dinero", "Decimales"]);
});

test("a currency is kept in capitals, and the caret stays where somebody types", () => {
  open({ currencyCode: "SD" });
  const field = find<HTMLInputElement>("#store-currency");
  act(() => field.focus());
  // The caret goes before "SD", so that typing "u" happens at the start. The capital must not send
  // the caret to the end: it belongs at 1, right after the new letter.
  field.setSelectionRange(0, 0);
  insert(field, "u");
  expect([values.currencyCode, field.selectionStart]).toEqual(["USD", 1]);
  act(() => field.blur());
  expect(field.value).toBe("USD");
});

test("a reader of both kinds of codes is slower, and says so", () => {
  open();
  const choose = (mode: string) => {
    // Found by the beginning of its label, so the rest of the label may vary.
    click(find('[aria-label^="Modo del scanner"]'));
    click(findButton(mode));
  };
  choose("QR");
  // A reader of one kind of code gets no warning.
  expect(showNotification).not.toHaveBeenCalled();
  choose("Ambos");
  expect(values.scannerMode).toBe("both");
  expect(showNotification).toHaveBeenCalledWith(expect.stringMatching(/^Quorvi intentara detectar QR/));
});
