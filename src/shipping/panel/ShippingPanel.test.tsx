/*
 * Tests the shipping panel as a person uses it: by typing, clicking and reading the page. Host
 * keeps the form in its state, since the panel itself only reports changes, and open draws it and
 * waits for the municipalities. Several tests call open repeatedly to hand new props to a panel
 * that is already there, so the order of their steps matters. The list of municipalities is read
 * once, before the first test.
 */
import { readFile } from "node:fs/promises";
import { act, useState } from "react";
import { beforeAll, beforeEach, expect, test, vi } from "vitest";
import { click, find, findButton, insert, prepareTestPage } from "../../ui/controls/testing/testPage";
import { loadDaneMunicipalities } from "../places/municipalities";
import { buildEnvios99QuoteForm, type Envios99QuoteForm } from "../quotes/quoteForm";
import type { ShippingOrder } from "../quotes/shippingOrder";
import { ShippingPanel } from "./ShippingPanel";
import type { ShippingPanelProps } from "./shippingPanelProps";

const show = prepareTestPage();

// The file is handed over as a ready response, so no server is needed. Its path is relative, so
// the tests must run from the folder that holds public.
beforeAll(async () => {
  const file = await readFile("public/data/municipios-dane.json", "utf8");
  await loadDaneMunicipalities({ fetchImpl: async () => new Response(file) });
});

/**
 * One spy serves all the tests, so those that look at its calls clear it first.
 */
const scrollIntoView = vi.fn();
beforeEach(() => {
  // Every media query is answered with no, whatever it asks.
  vi.stubGlobal("matchMedia", () => ({ matches: false }));
  Element.prototype.scrollIntoView = scrollIntoView;
});

/**
 * It has no city code. The first test expects the panel to find 05001000 for it by city and
 * department.
 */
const warehouse = { address: "Calle 10 # 5-20", city: "Medellín", department: "Antioquia" };
/**
 * It has a customer's address, which locks the destination, and it is paid at the door, so
 * collection is switched on from the start.
 */
const order: ShippingOrder = {
  id: "order-1",
  storeId: "store",
  paymentMethod: "Contra entrega",
  customerSnapshot: { name: "Ana", address: "Carrera 7 # 12-4", city: "Pasto", department: "Nariño" },
  total: 120_000,
};
const cart: ShippingOrder = { id: "cart-preview", paymentMethod: "Contra entrega", total: 45_000 };

/**
 * Values in typed lie over the form that the order gives, as if somebody had already entered them.
 */
type GivenProps = Partial<ShippingPanelProps> & { typed?: Partial<Envios99QuoteForm> };

/** Holds the form and provides everything else, as both pages with this panel do. */
function Host({ typed, order: given = order, ...props }: GivenProps) {
  // Built only on the first drawing. While Host stays mounted, a later open with another order or
  // other typed values leaves this form as it is.
  const [form, setForm] = useState(() => ({ ...buildEnvios99QuoteForm(given, warehouse), ...typed }));
  const nothing = () => {};
  // The given props come last, so a test can replace each default, even onChange.
  return (
    <ShippingPanel
      order={given}
      form={form}
      locked={false}
      result={null}
      quoteSnapshot={null}
      onQuote={nothing}
      onSelectQuote={nothing}
      onSaveQuote={nothing}
      onChange={(field, value) => setForm((before) => ({ ...before, [field]: value }))}
      {...props}
    />
  );
}

/**
 * Can be called again within a test to change the props. It must be awaited, or the checks run
 * before the city codes are there.
 */
async function open(props: GivenProps = {}) {
  show(<Host {...props} />);
  // The list of municipalities arrives a moment later.
  await act(async () => {});
}

/**
 * Compares only the start of the label, since more text may follow it, and takes the first match.
 * A wrong name throws an error that quotes it, which is easier to trace than a null further on.
 */
function findField(label: string): HTMLInputElement {
  const found = [...document.querySelectorAll("label")].find((element) => element.textContent?.startsWith(label));
  const field = found?.control ?? found?.querySelector("input");
  if (!(field instanceof HTMLInputElement)) throw new Error(`No field is called ${label}`);
  return field;
}

/**
 * Replaces the whole text in one step. A shorter text is reported as a deletion and any other as
 * typing: "MEDELLI" has 7 letters against the 8 of "MEDELLIN" and so deletes, while "cali" in an
 * empty field inserts.
 */
function retype(field: HTMLInputElement, text: string): void {
  act(() => field.focus());
  field.select();
  insert(field, text, text.length < field.value.length ? "deleteContentBackward" : "insertText");
}

/**
 * A function, so that each check reads the page as it is at that moment.
 */
const pageText = () => document.body.textContent;

test("a warehouse without its code gets it, unless somebody has just changed its city", async () => {
  await open();
  expect(pageText()).toContain("Calle 10 # 5-20 · DANE 05001000");
  const city = findField("Ciudad origen bodega");
  expect(city.value).toBe("MEDELLIN");
  // A removed letter has to stay removed. If the code were still filled in from the saved
  // warehouse, the field would jump back to the full name and nobody could change it.
  retype(city, "MEDELLI");
  expect(city.value).toBe("MEDELLI");
  expect(pageText()).toContain("Selecciona la ciudad de bodega");
  retype(city, "");
  expect(city.value).toBe("");
  // Typing the full name is enough to get the code; no suggestion is clicked here.
  retype(city, "cali");
  expect(city.value).toBe("CALI");
  expect(pageText()).toContain("DANE 76001000 - CALI - VALLE DEL CAUCA");
});

test("a parcel goes to the customer until somebody clears the quote, and the next one again to its own", async () => {
  const onClearQuote = vi.fn();
  await open({ onClearQuote });
  // Looks the fields up anew each time, because the page may have been redrawn in between.
  const isLocked = () => ["Ciudad destino", "Direccion destino"].map((label) => findField(label).disabled);
  expect(isLocked()).toEqual([true, true]);
  expect(pageText()).toContain("DANE 52001000 - PASTO - NARINO");
  click(findButton("Limpiar cotización"));
  expect(onClearQuote).toHaveBeenCalledOnce();
  expect(isLocked()).toEqual([false, false]);

  const city = findField("Ciudad destino");
  retype(city, "");
  // An emptied field must not open a list of suggestions, which would have nothing to match.
  expect(document.querySelector('[role="listbox"]')).toBeNull();
  retype(city, "cali");
  click(find('[role="option"]'));
  expect(city.value).toBe("CALI");

  // The freed destination belongs to the first order only. Another order id must bring the lock
  // back, or its parcel could go to the city typed just before.
  await open({ onClearQuote, order: { ...order, id: "order-2" } });
  expect(isLocked()).toEqual([true, true]);
});

test("a customer's city that carriers don't know can be chosen right away", async () => {
  // The city is misspelt, so no municipality matches it, although the address is complete and
  // would otherwise lock the destination.
  await open({ order: { ...order, customerSnapshot: { address: "Carrera 7 # 12-4", city: "Pastto" } } });
  const city = findField("Ciudad destino");
  expect(city.disabled).toBe(false);
  // Earlier calls would make the check below pass without any scrolling.
  scrollIntoView.mockClear();
  retype(city, "pasto");
  // The list is scrolled into view, so that a phone's keyboard doesn't cover it.
  expect(scrollIntoView).toHaveBeenCalled();
  click(find('[role="option"]'));
  expect(pageText()).toContain("DANE 52001000 - PASTO - NARINO");
  // The field stays open although its city is known by now, so a wrong choice can still be
  // corrected.
  expect(city.disabled).toBe(false);
});

test("a parcel has one insurance at most, and none where nothing is collected", async () => {
  // Starts with exactly one insurance on, which gives the second box below its tick.
  await open({ typed: { seguro99plus: false, seguro99: true, deliveryType: "office" } });
  // The boxes are cash on delivery and the two insurances.
  const boxes = () => [...document.querySelectorAll<HTMLInputElement>('[type="checkbox"]')];
  const read = () => boxes().map(({ checked }) => checked);
  expect(read()).toEqual([true, true, false]);
  // Ticking one insurance takes the tick off the other, so the two are never on together.
  click(boxes()[2] as HTMLInputElement);
  expect(read()).toEqual([true, false, true]);
  // Switching off cash on delivery clears the insurance and also disables both of its boxes, so
  // none can be ticked again without collection.
  click(boxes()[0] as HTMLInputElement);
  expect(read()).toEqual([false, false, false]);
  expect(boxes().map(({ disabled }) => disabled)).toEqual([false, true, true]);

  click(findButton("Ver ayuda de Seguro Anti-devolucion Plus"));
  expect(find('[role="dialog"]').textContent).toContain("no pagas nada por devoluciones");
  click(findButton("Entendido"));

  click(findButton("Tipo de entrega: Entrega en direccion"));
  // Choosing delivery at an office only opens an explanation. The last check proves that the type
  // remains delivery to the address.
  click(findButton("Entrega en oficinaDisponible únicamente desde el portal de 99envíos."));
  expect(find('[role="dialog"]').textContent).toContain("debes generar la guía desde allí");
  expect(findButton("Tipo de entrega: Entrega en direccion")).toBeTruthy();
});

// The warning needs two things: an order that is already paid, and collection switched on. Each
// step below takes one of them away or adds it.
test("whoever has a paid parcel collected reads that its buyer would pay twice", async () => {
  const isWarned = () => pageText()?.includes("se lo cobrará otra vez al comprador");
  const chooseCollection = () => click(find('[type="checkbox"]'));
  await open({ order: { ...order, paymentMethod: "Transferencia", paymentStatus: "paid" } });
  expect(isWarned()).toBe(false);
  chooseCollection();
  expect(isWarned()).toBe(true);
  // Neither what is to be paid at the door, nor a cart, which is paid there from then on.
  await open({ order: { ...order, id: "order-2" } });
  expect(isWarned()).toBe(false);
  // Carts are left out of the check for payment, so even collection that is switched on here
  // brings no warning.
  await open({ order: { ...cart, paymentMethod: "Efectivo" } });
  chooseCollection();
  expect(isWarned()).toBe(false);
});

test("the value that carriers insure at least is called so until another is typed", async () => {
  await open({ order: cart });
  // The cart's total is 45.000, and its field starts out labelled as the minimum. Once 70000 is
  // typed, the same field loses that addition, which is why it is kept in a variable instead of
  // being looked up by its old label.
  const field = findField("Valor declarado (Lo minimo)");
  retype(field, "70000");
  expect(field.labels?.[0]?.textContent).toBe("Valor declarado");
  expect(pageText()).toContain("0.17 kg");
  // One empty measure is enough to replace the weight with a request to complete them.
  retype(findField("Largo"), "");
  expect(pageText()).toContain("Completa medidas");
});

/**
 * The second offer is 5.000 cheaper than the first and carries a rank from recent use, so the
 * tests can tell price, preference and recent use apart.
 */
const offers = [
  { id: "1", carrierName: "TCC", serviceName: "Express", estimatedPrice: 14_000 },
  { id: "2", carrierName: "Envia", serviceName: "Terrestre", estimatedPrice: 9_000, recentCarrierRank: 2 },
];
const result = { request: { valorDeclarado: 150_000, AplicaContrapago: true }, quotes: offers };
/**
 * Waits for one animation frame inside act, so that scrolling put off until then has happened
 * before it is counted.
 */
const nextFrame = () => act(() => new Promise((resolve) => requestAnimationFrame(() => resolve(undefined))));

test("new offers come into view, but neither those that were there nor those of an included shipping", async () => {
  scrollIntoView.mockClear();
  // Other prices make the offers count as new: 100 more gives 14.100 and 9.100, while the ids stay
  // the same.
  const dearer = (by: number) => ({
    ...result,
    quotes: offers.map((offer) => ({ ...offer, estimatedPrice: offer.estimatedPrice + by })),
  });
  const onIncludeShippingInDeclared = vi.fn();
  // Returns all the scrolls since the start of the test, not just those of this drawing. The
  // expected numbers therefore add up.
  const draw = async (props: GivenProps) => {
    await open({ onIncludeShippingInDeclared, ...props });
    await nextFrame();
    return scrollIntoView.mock.calls.length;
  };
  // Offers that are there when the panel opens cause no scrolling, and those that arrive while it
  // is busy wait. The same offers without busy then give the first scroll.
  expect(await draw({ result })).toBe(0);
  expect(await draw({ result: dearer(100), busy: true })).toBe(0);
  expect(await draw({ result: dearer(100) })).toBe(1);
  click(findButton("Sumar valor de envío"));
  expect(onIncludeShippingInDeclared).toHaveBeenCalledWith("2");
  // Still 1, because these offers follow from including the shipping. That exception holds only
  // once: the next ones raise the count to 2.
  expect(await draw({ result: dearer(200) })).toBe(1);
  expect(await draw({ result: dearer(300) })).toBe(2);
});

test("each card says what its carrier leaves to the store, and is chosen as a whole", async () => {
  const onSelectQuote = vi.fn();
  const onDisableShippingInDeclared = vi.fn();
  const onIncludeShippingInDeclared = vi.fn();
  // The collected amount is the declared value plus this carrier's price: 150.000 + 9.000 =
  // 159.000.
  const included = { shippingChargeMode: "included_in_cod", baseDeclaredValue: 150_000, declaredValue: 159_000 };
  const quotes = [offers[0], { ...offers[1], ...included }];
  const props = { onSelectQuote, onIncludeShippingInDeclared, result: { ...result, quotes } };
  // The preferred carrier comes first although it is dearer, while the saved quote marks the other
  // offer as chosen.
  await open({ ...props, preferredCarrierKey: "tcc", quoteSnapshot: { quoteId: "2" } });
  // Formatted amounts contain non-breaking spaces, which are replaced so that the patterns below
  // can use ordinary ones.
  const cards = [...document.querySelectorAll("li")].map((card) => card.textContent?.replaceAll("\u00a0", " "));
  // For TCC the store keeps 150.000 - 14.000 = 136.000. The other card includes its shipping and
  // so shows the final amount to collect instead.
  expect(cards).toEqual([
    expect.stringMatching(/^TCCTCCExpressPreferida de tienda.*recibir\$ 150.000.*-\$ 14.000.*ganancia\$ 136.000/),
    expect.stringMatching(/^ENVEnviaTerrestreAnterior usada.*Envío incluidoRecaudo final: \$ 159.000.*Seleccionada$/),
  ]);
  expect(findButton("Envío incluido").disabled).toBe(true);
  click(findButton("Seleccionar"));
  expect(onSelectQuote).toHaveBeenLastCalledWith("1");

  await open({ ...props, onDisableShippingInDeclared });
  click(findButton("Quitar envio del pedido"));
  expect(onDisableShippingInDeclared).toHaveBeenCalledWith("2");
  // The count is still the one from before, so a click on the button inside a card doesn't also
  // choose that card.
  expect(onSelectQuote).toHaveBeenCalledOnce();
});

test("no offer is called chosen while somebody still has to choose", async () => {
  await open({ result });
  const cards = [...document.querySelectorAll("li")].map((card) => card.textContent);
  // Both cards must end in the invitation to choose. A chosen one would end in "Seleccionada",
  // which the pattern doesn't match.
  expect(cards).toEqual([expect.stringMatching(/Seleccionar$/), expect.stringMatching(/Seleccionar$/)]);
});

/**
 * Its id is that of the first offer, so it also fits the result above when a test passes both.
 */
const quoteSnapshot = { quoteId: "1", carrierName: "TCC", estimatedPrice: 14_000 };
/**
 * Puts the guide's data where a saved order keeps it, under its shipping. The given values come
 * last and may replace the provider.
 */
const made = (envios99: object) => ({ ...order, shipping: { envios99: { provider: "99envios", ...envios99 } } });

test("a saved order keeps its total whatever its shipping costs, until somebody adds that", async () => {
  // An amount of 0 is a shipping cost that was saved, unlike an order without any shipping.
  const saved = { ...order, shipping: { amount: 0 } };
  await open({ order: saved, quoteSnapshot, onIncludeShippingInDeclared: vi.fn() });
  expect(pageText()).toContain(
    "Se mantiene el total acordado. La diferencia del envío la asume el comercio; usa Sumar valor de envío",
  );
});

test("a guide that nobody confirmed is called neither made nor failed", async () => {
  // The status says failed, but the request for a check at the provider outweighs it. Were it
  // shown as a failure, somebody could make a second guide for the same parcel.
  const unconfirmed = { requiresProviderCheck: true, status: "failed" };
  await open({ order: made(unconfirmed), guideSnapshot: unconfirmed });
  expect(pageText()).toContain("Verifica en el portal que la guía no exista antes de reintentar.");
  expect(pageText()).not.toMatch(/No se pudo generar la guia|Guia 99Envios registrada/);
});

// Each row holds the situation, the props that bring it about, and the labels of the usable
// buttons in the order of the page. In a cart the saving button comes first, so that row's order
// is part of the check.
test.each<[string, GivenProps, string[]]>([
  ["nothing is quoted", {}, ["Cotizar envio"]],
  [
    "an offer is chosen",
    { quoteSnapshot },
    ["Cotizar envio", "Guardar cotizacion", "Generar guia", "Guia generada fuera de Quorvi"],
  ],
  ["it has a guide", { quoteSnapshot, order: made({ guideNumber: "24" }) }, ["Cotizar envio", "Guardar cotizacion"]],
  ["the store sends nothing", { quoteSnapshot, locked: true }, []],
  ["something runs", { quoteSnapshot, busy: true }, []],
  ["it is a cart", { quoteSnapshot, cartQuoteMode: true }, ["Agregar", "Cotizar"]],
  [
    "its guide fixes everything",
    { readOnlyGuide: true, order: made({ guideNumber: "24" }) },
    ["Cerrar", "Imprimir guia"],
  ],
  [
    "its guide is being made",
    { quoteSnapshot, result, order: made({ guideJobId: "1", status: "queued" }) },
    ["Cerrar", "Guia generada fuera de Quorvi"],
  ],
  ["its guide has no number yet", { readOnlyGuide: true, order: made({ realGuideCreated: true }) }, ["Cerrar"]],
])("what can be done with a parcel when %s", async (_, props, actions) => {
  // Both callbacks are given in every row, so a missing button comes from the state of the parcel
  // and not from a missing callback.
  await open({ onPrepareGuide: vi.fn(), onMarkGuideExternal: vi.fn(), ...props });
  // Only enabled buttons count. An empty list thus means that nothing can be clicked, even though
  // disabled buttons may still be on the page.
  const buttons = find('[data-quorvi-modal-actions="true"]').querySelectorAll<HTMLButtonElement>("button:enabled");
  expect([...buttons].map(({ textContent }) => textContent)).toEqual(actions);
});
