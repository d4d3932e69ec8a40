import { act } from "react";
import { expect, test, vi } from "vitest";
import { formatMoney } from "../../core/rules/money";
import type { TeamProfile } from "../../core/rules/profiles";
import type { CustomerRecord } from "../../customers/customerRecord";
import { click, find, findButton, insert, prepareTestPage } from "../../ui/controls/testing/testPage";
import { normalizeRestaurantLoyaltySettings } from "../loyalty/restaurantLoyaltyDomain";
import { type RestaurantOrder, readRestaurantOrder } from "../orders/restaurantOrder";
import { normalizeRestaurantPaymentSettings } from "../settings/paymentSettings";
import { listMissingDishes } from "./MissingDishes";
import { RestaurantAccountPanel } from "./RestaurantAccountPanel";

const show = prepareTestPage();
const customers = [{ id: "eva", name: "Eva Ríos", phone: "300" }] as CustomerRecord[];
const loyaltySettings = normalizeRestaurantLoyaltySettings({ enabled: true, minimumRedemptionPoints: 10 });
const paymentSettings = normalizeRestaurantPaymentSettings({});

const registration = {
  selectedProfile: { id: "till", name: "Caja" } as TeamProfile,
  activeStoreId: "s1",
  showNotification: vi.fn(),
  onPersistCustomer: vi.fn(async (diner: Partial<CustomerRecord>) => diner as CustomerRecord),
};

function open(account: object | undefined, details: object = {}, otherOrders: object[] = [], waiverLimit = 10) {
  const actions = {
    onAccountConfigure: vi.fn(async () => true),
    onAccountPay: vi.fn(async () => true),
    onAccountReverse: vi.fn(async () => true),
    onAccountWaive: vi.fn(async () => true),
    onAccountCancelWaiver: vi.fn(async () => true),
    onLoyaltyGetAccount: vi.fn(async (customerId: string) => ({ account: { customerId, availablePoints: 500 } })),
    onLoyaltyLink: vi.fn(async () => ({})),
    onLoyaltyRedeem: vi.fn(async () => ({})),
    onLoyaltyCancelRedemption: vi.fn(async () => ({})),
  };
  const [order, ...others] = [{ id: "o", tableLabel: "Mesa 4", ...details }, ...otherOrders].map((stored) =>
    readRestaurantOrder({ account, ...stored }),
  ) as [RestaurantOrder, ...RestaurantOrder[]];
  const onRemoveMissing = vi.fn(async () => true);
  const rules = { loyaltySettings, paymentSettings, discountLimit: 10, waiverLimit };
  const missing = { missingDishes: listMissingDishes([order, ...others], order), onRemoveMissing };
  const settings = { ...rules, ...missing, customers, registration, busy: false, refreshing: false };
  show(<RestaurantAccountPanel {...settings} order={order} actions={actions} onClose={() => {}} />);
  return { order, actions, onRemoveMissing };
}

const pageText = () => document.body.textContent ?? "";
const press = (name: string) => act(async () => findButton(name).click());

test("a balance that nobody knows is never taken for nothing", () => {
  open(undefined);
  expect(pageText()).toContain("Quorvi no la marcará como pagada");
  open({ checks: [{ id: "a", label: "Ana" }] });
  expect(pageText()).toContain("El saldo de esta cuenta está incompleto");
  open({ balanceDue: 0, checks: [{ id: "a", balanceDue: 0 }] });
  expect(pageText()).toContain("Esta cuenta está pagada.");
});

test("what a guest got back doesn't count as paid", () => {
  const paid = { paidAmount: 28_833, refundedAmount: 8_500, balanceDue: 0 };
  open({
    balanceDue: 0,
    checks: [
      { id: "a", ...paid },
      { id: "b", balanceDue: 0 },
    ],
  });
  expect(pageText()).toMatch(/Pagado \$\s20\.333/);
});

test("whoever chooses the means of payment by arrow keys stays there", () => {
  open({ balanceDue: 8_000, checks: [{ id: "a", balanceDue: 8_000 }] });
  const cash = findButton("Efectivo");
  cash.focus();
  act(() => void cash.dispatchEvent(new KeyboardEvent("keydown", { key: "ArrowRight", bubbles: true })));
  expect(document.activeElement).toBe(findButton("Tarjeta"));
  expect(findButton("Tarjeta").getAttribute("aria-checked")).toBe("true");
});

test.each([
  { paymentStatus: "awaiting_manual_transfer", method: "Transferencia" },
  { paymentStatus: "pending", method: "Efectivo" },
])("an order that is $paymentStatus is proposed as $method", ({ paymentStatus, method }) => {
  open({ balanceDue: 8_000, checks: [{ id: "a", balanceDue: 8_000 }] }, { paymentStatus });
  expect(findButton(method).getAttribute("aria-checked")).toBe("true");
});

test("a payment is given back for a reason, and never more than is left of it", async () => {
  const payment = { id: "p", amount: 50_000, refundedAmount: 20_000, status: "partially_refunded" };
  const { order, actions } = open({
    balanceDue: 20_000,
    checks: [{ id: "a", balanceDue: 20_000 }],
    payments: [payment],
  });
  expect(pageText()).toContain("Medio no informado");
  click(findButton("Reversar"));
  expect(findButton("Confirmar").disabled).toBe(true);
  insert(find("textarea") as HTMLTextAreaElement, "Cobro errado");
  await press("Confirmar");
  const reversal = { paymentId: "p", amount: 30_000, reversalType: "refund", reason: "Cobro errado" };
  expect(actions.onAccountReverse).toHaveBeenCalledWith(order, reversal);
});

test("a guest who paid by card can get cash, and whoever hands it over says so", async () => {
  const breakdown = [{ method: "card", amount: 50_000 }];
  const payment = { id: "p", amount: 50_000, status: "captured", breakdown };
  const { order, actions } = open({ balanceDue: 0, checks: [{ id: "a", balanceDue: 0 }], payments: [payment] });
  click(findButton("Reversar"));
  click(find<HTMLInputElement>('[role="dialog"] input[type="checkbox"]:not([role])'));
  insert(find("textarea") as HTMLTextAreaElement, "Sopa fría");
  await press("Confirmar");
  expect(actions.onAccountReverse).toHaveBeenLastCalledWith(order, expect.objectContaining({ inCash: true }));

  // Of a payment that never took place nobody got anything.
  click(findButton("Reversar"));
  click(findButton("Anulación de pago"));
  expect(pageText()).not.toContain("Lo entregué en efectivo");
});

test("only the tip is given back to a guest who didn't want to leave one", async () => {
  const payment = { id: "p", amount: 22_000, refundedAmount: 0, tipAmount: 2_000, status: "captured" };
  const { order, actions } = open({ balanceDue: 0, checks: [{ id: "a", balanceDue: 0 }], payments: [payment] });
  click(findButton("Reversar"));
  click(find<HTMLInputElement>('[role="dialog"] [role="switch"]'));
  expect(pageText()).toContain("La cuenta sigue pagada y la propina baja.");
  insert(find("textarea") as HTMLTextAreaElement, "Sin propina");
  await press("Confirmar");
  const reversal = { paymentId: "p", amount: 2_000, reversalType: "refund", reason: "Sin propina", isTip: true };
  expect(actions.onAccountReverse).toHaveBeenCalledWith(order, reversal);
});

test("what a guest who has left still owes isn't charged, for a reason and within what the store allows", async () => {
  const checks = [{ id: "a", balanceDue: 5_000 }];
  const { order, actions } = open({ originalTotal: 50_000, balanceDue: 5_000, checks });
  click(findButton("No se cobrará"));
  expect(findButton("Confirmar").disabled).toBe(true);
  insert(find("textarea") as HTMLTextAreaElement, "Se fueron");
  await press("Confirmar");
  expect(actions.onAccountWaive).toHaveBeenCalledWith(order, { checkId: "a", amount: 5_000, reason: "Se fueron" });

  open({ originalTotal: 40_000, balanceDue: 5_000, checks });
  click(findButton("No se cobrará"));
  expect(pageText()).toContain("Pide a un administrador");

  open({ balanceDue: 5_000, checks }, {}, [], 0);
  expect(pageText()).not.toContain("No se cobrará");
  expect(pageText()).toContain("Si no se va a cobrar, pídele a un administrador que lo marque aquí.");
});

test("whoever charges reads what never came, of all that the table ordered, and takes it off with one press", async () => {
  const dish = (name: string, status: string, missingReason = "") => ({ name, kitchen: { status, missingReason } });
  const bill = { id: "table-4", balanceDue: 8_000, checks: [{ id: "a", balanceDue: 8_000 }] };
  const { onRemoveMissing } = open(bill, { items: [dish("Ajiaco", "missing", "Sin pollo"), dish("Arepa", "ready")] }, [
    { id: "later", items: [dish("Flan", "missing")] },
    { id: "void", restaurantStatus: "canceled", items: [dish("Sopa", "missing")] },
    { id: "elsewhere", account: { ...bill, id: "table-5" }, items: [dish("Trucha", "missing")] },
  ]);
  const missing = [...document.querySelectorAll("#missing-dishes + ul li")].map(({ textContent }) => textContent);
  expect(missing).toEqual([expect.stringContaining("1 × Ajiaco · Sin pollo"), expect.stringContaining("1 × Flan")]);
  await press("Retirar de la cuenta");
  expect(onRemoveMissing.mock.calls).toMatchObject([
    [{ id: "o" }, { name: "Ajiaco" }],
    [{ id: "later" }, { name: "Flan" }],
  ]);
});

test("whoever opens an account later reads why a part of it wasn't charged, and who decided it", () => {
  open({ checks: [{ id: "a", balanceDue: 0, waivedAmount: 5_000, waiverNote: "Se fueron · Rosa" }] });
  expect(pageText()).toContain("Se fueron · Rosa");
});

test("what wasn't to be charged can be charged after all, and no tip is suggested for it meanwhile", async () => {
  const check = { id: "a", subtotal: 50_000, waivedAmount: 42_000, paidAmount: 0, balanceDue: 8_000 };
  const { order, actions } = open({ checks: [check], fiscal: { suggestedTipPercent: 10 } });
  click(find('[role="switch"]'));
  expect(pageText()).toMatch(/Saldo \+ propina aceptada\$\s8\.800/);
  await press(`Sí se cobrarán ${formatMoney(42_000)}`);
  expect(actions.onAccountCancelWaiver).toHaveBeenCalledWith(order, "a");
});

test("whoever takes off more than the store lets them reads whom to ask", () => {
  open({ originalTotal: 50_000, balanceDue: 50_000, checks: [{ id: "a", balanceDue: 50_000 }] });
  click(findButton("Dividir o recombinar"));
  const [discount] = [...document.querySelectorAll("label")].filter(({ textContent }) =>
    textContent?.startsWith("Descuento total"),
  );
  const type = (text: string) => {
    const field = discount?.querySelector("input") as HTMLInputElement;
    field.select();
    insert(field, text);
    return [findButton("Guardar distribución").disabled, pageText().includes("Pide a un administrador")];
  };
  expect([type("5000"), type("5001")]).toEqual([
    [false, false],
    [true, true],
  ]);
});

test("of two equal payments each says who made it", () => {
  const checks = ["Rita", "Tulia"].map((guestName) => ({ id: guestName, guestName, balanceDue: 0 }));
  const payments = checks.map(({ id }) => ({ id, checkId: id, amount: 27_333, status: "paid" }));
  open({ checks, payments });
  expect([...document.querySelectorAll("li")].map(({ textContent }) => textContent)).toEqual([
    expect.stringContaining("Rita · "),
    expect.stringContaining("Tulia · "),
  ]);
});

test("the check whose money is taken stays chosen while the account changes, until it is paid", () => {
  const showAccount = (...balances: number[]) => {
    const checks = ["Ana", "Leo", "Eva"].map((id, place) => ({ id, guestName: id, balanceDue: balances[place] }));
    open({ checks });
    return find('[aria-pressed="true"]').textContent?.slice(0, 3);
  };
  showAccount(0, 8_000, 9_000);
  click(find("[aria-pressed]:last-child"));
  expect([showAccount(0, 8_000, 5_000), showAccount(0, 8_000, 0), showAccount(3_000, 8_000, 0)]).toEqual([
    "Eva",
    "Leo",
    "Leo",
  ]);
});

test("a guest's points pay a part of the check, as many as they have and it takes", async () => {
  const check = { id: "a", subtotal: 8_000, balanceDue: 8_000, customerId: "eva" };
  const { order, actions } = open({ balanceDue: 8_000, checks: [check] });
  await act(async () => {});
  expect(find("[data-quorvi-loyalty-check]").textContent).toContain("Eva Ríos");
  // Half of the check, at ten pesos a point.
  expect(pageText()).toContain("máximo 400");
  const points = find<HTMLInputElement>("[data-quorvi-loyalty-check] input");
  insert(points, "401");
  expect(findButton("Aplicar puntos").disabled).toBe(true);
  points.select();
  insert(points, "400");
  await press("Aplicar puntos");
  expect(actions.onLoyaltyRedeem).toHaveBeenCalledWith(order, order.account?.checks[0], 400);

  open({ balanceDue: 3_000, checks: [{ ...check, paidAmount: 5_000, balanceDue: 3_000 }] });
  await act(async () => {});
  expect(pageText()).toContain("máximo 300");
});

test("the till proposes the guest whom an order names, and writes down who comes for the first time", async () => {
  const account = { balanceDue: 8_000, checks: [{ id: "a", subtotal: 8_000, balanceDue: 8_000 }] };
  const { order, actions } = open(account, { customerPhone: "300" });
  const agree = () => click(find<HTMLInputElement>('[data-quorvi-loyalty-check] input[type="checkbox"]'));
  const link = (customerId: string) => [order, order.account?.checks[0], { customerId, consentAccepted: true }];
  expect(findButton("Vincular comensal").disabled).toBe(true);
  agree();
  await press("Vincular comensal");
  expect(actions.onLoyaltyLink).toHaveBeenLastCalledWith(...link("eva"));

  click(findButton("Nuevo comensal"));
  insert(find("#crm-new-diner-name") as HTMLInputElement, "luis mora");
  await press("Registrar comensal");
  const [diner] = registration.onPersistCustomer.mock.lastCall ?? [];
  expect(diner).toMatchObject({ name: "Luis Mora", storeId: "s1" });
  expect(findButton("Vincular comensal").disabled).toBe(true);
  agree();
  await press("Vincular comensal");
  expect(actions.onLoyaltyLink).toHaveBeenLastCalledWith(...link(String(diner?.id)));
});

test("a division keeps its parts when something else of it is changed", async () => {
  const checks = [
    { id: "a", guestName: "Ana", proportion: 2, subtotal: 60_000, balanceDue: 60_000 },
    { id: "b", guestName: "Eva", proportion: 1, subtotal: 30_000, balanceDue: 30_000 },
    // Nobody sits there.
    { id: "table-check", guestName: "Cuenta común", proportion: 0, subtotal: 0, balanceDue: 0 },
  ];
  const { order, actions } = open({ strategy: "proportion", balanceDue: 90_000, checks });
  await press("Dividir o recombinar");
  await press("Guardar distribución");
  const targets = [
    { id: "a", guestName: "Ana", proportion: 2, amount: 60_000 },
    { id: "b", guestName: "Eva", proportion: 1, amount: 30_000 },
    { id: "table-check", guestName: "Cuenta común", proportion: 0, amount: 0 },
  ];
  expect(actions.onAccountConfigure).toHaveBeenCalledWith(order, expect.objectContaining({ targets }));
});
