import { expect, test, vi } from "vitest";
import type { StoreSettingsForm } from "../../../../admin/settings/storeSettingsForm";
import { QuorviLanguageProvider } from "../../../../core/preferences/QuorviLanguageProvider";
import type { TeamProfile } from "../../../../core/rules/profiles";
import type { AuthorizationLog } from "../../../../customers/authorizations/authorizationLog";
import type { DiscountRequest } from "../../../../pos/cart/discounts/discountRequest";
import { prepareTestPage } from "../../../../ui/controls/testing/testPage";
import { mergeRowsIntoState, replaceStoreRows } from "../../../state/collections";
import { useSession } from "../../../state/session";

vi.stubGlobal("matchMedia", () => Object.assign(new EventTarget(), { matches: false }));
vi.mock("../../../../core/backend/backendAuth", () => ({ backendAuth: {} }));
const sales = new Map<string, object>([
  ["tv", { id: "tv", total: 900_000, items: [{ name: "Televisor", quantity: 1, price: 900_000 }] }],
  ["radio", { id: "radio", total: 50_000, items: [] }],
]);
vi.mock("../../../../admin/approvals/readSubject", () => ({
  readSubject: async ({ saleId }: AuthorizationLog) => sales.get(String(saleId)),
}));
const { default: ApprovalsWindow } = await import("./ApprovalsWindow");

const show = prepareTestPage();

const ana: TeamProfile = { id: "ana", name: "Ana", role: "master", isOwner: true, storeId: "shop" };

function openRequests(...requests: Partial<AuthorizationLog>[]): void {
  mergeRowsIntoState("stores", [{ id: "shop" }]);
  mergeRowsIntoState("profiles", [ana]);
  const common = { storeId: "shop", status: "pending", profileId: "ana", profileName: "Caja 1" };
  const logs = requests.map((request, place) => ({ ...common, id: `r${place}`, ...request }));
  replaceStoreRows("authorization_logs", "shop", logs as AuthorizationLog[]);
  useSession.setState({ activeStoreId: "shop", selectedProfile: ana });
  show(
    <QuorviLanguageProvider>
      <ApprovalsWindow settings={{} as StoreSettingsForm} restaurantMode={false} onClose={() => {}} />
    </QuorviLanguageProvider>,
  );
}

test("a new PIN is asked for by the profile that gets it, whatever name the request gives", () => {
  openRequests({ type: "pin_reset" });
  const requests = [...document.querySelectorAll("li")].map((request) => request.getAttribute("aria-label"));
  expect(requests).toEqual(["Cambio de PIN: Ana"]);
});

test.each<{ what: string; wrong: unknown }>([
  { what: "a record", wrong: { es: "Urgente" } },
  { what: "a record that can't be a text", wrong: { toString: "" } },
  { what: "a list", wrong: [{ es: "Urgente" }, null] },
  { what: "a number", wrong: 5 },
])("$what in place of a request's texts keeps nobody from answering it", ({ wrong }) => {
  const discount = { id: "d1", storeId: "shop", status: "pending", cashierName: wrong, customerName: wrong };
  replaceStoreRows("discount_requests", "shop", [
    { ...discount, requestedDiscount: wrong, cartItems: wrong } as unknown as DiscountRequest,
  ]);
  const log = { description: wrong, profileName: wrong, profileId: wrong, cashierName: wrong, securityMode: wrong };
  openRequests({ type: "pin_reset", ...log } as Partial<AuthorizationLog>, { ...log, type: wrong } as object);
  const answers = [...document.querySelectorAll("button")].map(({ textContent }) => textContent);
  expect(answers.filter((text) => text === "Rechazar")).toHaveLength(3);
  show(null);
  replaceStoreRows("discount_requests", "shop", []);
});

test("a request shows the sale that it is about, not what it says of it, and nobody approves one that isn't there", async () => {
  const originalSale = { items: [{ name: "Chicle", quantity: 1, price: 1_000 }] };
  const asked = { type: "sale_adjustment", requestedAction: "delete", originalSale } as const;
  openRequests({ ...asked, saleId: "tv" }, { ...asked, saleId: "gone" });
  await vi.waitFor(() => expect(document.body.textContent).toContain("Televisor"));
  expect(document.body.textContent).not.toContain("Chicle");
  const answers = [...document.querySelectorAll("button")].map(({ textContent }) => textContent);
  expect(answers.filter((text) => text === "Aprobar")).toHaveLength(1);
  expect(answers.filter((text) => text === "Rechazar")).toHaveLength(2);
});

test("a sale whose correction is still on its way can be answered once it has arrived", async () => {
  vi.useFakeTimers();
  const originalSale = { total: 40_000 };
  openRequests({ type: "sale_adjustment", requestedAction: "edit", originalSale, saleId: "radio" });
  // It moves the clock on by itself, until the page has been drawn.
  await vi.waitFor(() => expect(document.body.textContent).toContain("ya no es la que pidieron cambiar"));
  sales.set("radio", { id: "radio", total: 40_000, items: [] });
  await vi.waitFor(() => expect(document.body.textContent).toContain("Aprobar"));
  vi.useRealTimers();
});

test("a till that opens with less says what is taken out of the profit, and can do without", async () => {
  sales.set("yesterday", { id: "yesterday", actualCash: 400_000 });
  const asked = { type: "cash_base_difference", saleId: "yesterday", expectedBase: 400_000 } as const;
  openRequests({ ...asked, requestedBase: 125_000 }, { ...asked, requestedBase: 400_000 });
  await vi.waitFor(() => expect(document.querySelectorAll("dd")).toHaveLength(6));
  const [less, same] = [...document.querySelectorAll("li")].map(({ textContent }) => textContent);
  expect(less).toMatch(
    /Se registrará un retiro de ganancias de \$\s275\.000\. Si sigue siendo del negocio.*Aprobar sin retiro/,
  );
  expect(same).not.toContain("retiro");
});
