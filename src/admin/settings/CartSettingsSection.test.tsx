/*
 * Tests the cart settings the way a person uses them: it opens the section with a partial store
 * record, presses labels and buttons, then reads the form, the section titles and the calls to the
 * mocks. The mocks are shared by the whole file and cleared before each test, so a test sees only
 * its own calls.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { click, find, findButton, insert } from "../../ui/controls/testing/testPage";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";
import CartSettingsSection from "./CartSettingsSection";
import { prepareSettingsPage } from "./testing/settingsPage";

// The list of municipalities would be fetched from the network.
vi.mock("../../shipping/places/useMunicipalities", () => ({
  // The list is empty but already loaded, so no test has to wait for it.
  useMunicipalities: () => ({ municipalities: [], isLoading: false, error: "" }),
}));

const page = prepareSettingsPage(CartSettingsSection);
const showNotification = vi.fn();
const setConfirmDialog = vi.fn<(request: ConfirmRequest) => void>();
const onDisconnectEnvios99Account = vi.fn();
beforeEach(() => vi.clearAllMocks());

/**
 * restaurantMode is passed apart from the record, so a restaurant test has to set both it and
 * businessType.
 */
const open = (record: Partial<StoreRecord> = {}, restaurantMode = false) =>
  page.open(record, { restaurantMode, showNotification, setConfirmDialog, shipping: { onDisconnectEnvios99Account } });

const listTitles = () => [...document.querySelectorAll("section")].map((block) => block.getAttribute("aria-label"));

function press(label: string): void {
  const labels = [...document.querySelectorAll("label")];
  // Matching the beginning is enough, so a label may contain further text after the words that a
  // test names.
  const found = labels.find(({ textContent }) => textContent?.startsWith(label));
  if (!found) throw new Error(`Nothing is labelled ${label}`);
  click(found);
}

test("a receipt is printed at once or after a question, never both", () => {
  open({ receiptAutoPrintEnabled: true, receiptAskBeforePrintEnabled: true });
  // A function, because page.form has to be read again after each press.
  const readModes = () => [page.form.receiptAutoPrintEnabled, page.form.receiptAskBeforePrintEnabled];
  // A record that holds both settings opens with printing at once as the winner.
  expect(readModes()).toEqual([true, false]);
  press("Preguntar en cada orden");
  expect(readModes()).toEqual([false, true]);
  press("Imprimir recibos siempre");
  expect(readModes()).toEqual([true, false]);
  press("Imprimir recibos siempre");
  // Pressing the active mode again switches it off, so having neither is allowed.
  expect(readModes()).toEqual([false, false]);
});

test("99Envios is switched on after its notice, and its account removed after a question", () => {
  open({ shipping99Connection: { connected: true } });
  press("Activar envios");
  click(findButton("Cancelar"));
  expect(page.form.envios99Enabled).toBe(false);
  press("Activar envios");
  // The press only opens the notice. The setting changes once "Aceptar" is pressed, and the
  // "Cancelar" above left it off.
  expect(page.form.envios99Enabled).toBe(false);
  click(findButton("Aceptar"));
  expect(page.form.envios99Enabled).toBe(true);

  click(findButton("Eliminar cuenta de 99Envios"));
  expect(onDisconnectEnvios99Account).not.toHaveBeenCalled();
  // setConfirmDialog is a mock, so no question is drawn. Running the action of its last request
  // takes the place of confirming.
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
  // The earlier checks look for single titles, but this one compares the whole list: an added
  // section or a changed order fails here.
  expect(listTitles()).toEqual(["Comprobantes", "Dinero", "Decimales"]);
});

test("a currency is kept in capitals, and the caret stays where somebody types", () => {
  open({ currencyCode: "SD" });
  const field = find<HTMLInputElement>("#store-currency");
  act(() => field.focus());
  // With the caret before "SD", typing "u" makes "uSD", which the form turns into "USD". Replacing
  // the text of an input normally sends the caret to the end, position 3; the test requires it to
  // stay at 1, just after the new letter.
  field.setSelectionRange(0, 0);
  insert(field, "u");
  expect([page.form.currencyCode, field.selectionStart]).toEqual(["USD", 1]);
  act(() => field.blur());
  expect(field.value).toBe("USD");
});

test("a reader of both kinds of codes is slower, and says so", () => {
  open();
  // Choosing takes two clicks: one opens the list of modes, the other picks a mode by the text of
  // its button.
  const choose = (mode: string) => {
    click(find('[aria-label^="Modo del scanner"]'));
    click(findButton(mode));
  };
  choose("QR");
  // This must come before "Ambos" is chosen, since it shows that a single kind of code brings no
  // warning.
  expect(showNotification).not.toHaveBeenCalled();
  choose("Ambos");
  expect(page.form.scannerMode).toBe("both");
  expect(showNotification).toHaveBeenCalledWith(expect.stringMatching(/^Quorvi intentara detectar QR/));
});
