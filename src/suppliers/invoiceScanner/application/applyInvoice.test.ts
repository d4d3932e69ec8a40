import { describe, expect, test } from "vitest";
import type { TeamProfile } from "../../../core/rules/profiles";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import type { SupplierRecord } from "../../supplierRecord";
import { matchInvoiceLinesToInventory } from "../matchProducts";
import type { InvoiceLineMapping, InvoiceScannerPanelProps } from "../scannerPanel";
import { getScannerRights } from "../scannerRights";
import { type InvoiceApplication, NO_SCAN } from "../scannerState";
import { createTestDraft, createTestProduct, createTestScannerShell } from "../testing/openTestScanner";
import { buildPosDraft } from "./applicationSteps";
import {
  buildInvoiceApplyRequest,
  canApplyInvoice,
  chooseFirstApplication,
  defaultInvoiceApplication,
  findOpenPoint,
  listApplications,
  listLineCosts,
  mayUseApplication,
} from "./applyInvoice";
import { CREATE_PRODUCT, chooseProduct, chooseStockPart, confirmAssociation } from "./lineAssociation";

const shirt = createTestProduct({ id: "shirt", name: "Camiseta", variants: [{ id: "red", name: "Roja", stock: 1 }] });
const flours = createTestProduct({
  id: "flours",
  name: "Harinas",
  inventoryItemType: "component_group",
  componentItems: [{ id: "wheat", name: "Trigo", stock: 1 }],
});
const inventory = [createTestProduct({}), shirt, flours];

interface Choices {
  draft?: Parameters<typeof createTestDraft>[0];
  mapping?: Partial<InvoiceLineMapping>;
  application?: Partial<InvoiceApplication>;
  shell?: Partial<InvoiceScannerPanelProps>;
}

/** Returns an invoice that can be applied, with the changes that a case needs. */
function prepare({ draft, mapping, application, shell }: Choices = {}) {
  const reviewed = { ...createTestDraft(draft), sourceId: "source" };
  const confirmed = { associationConfirmed: true, ...mapping };
  return {
    shell: createTestScannerShell({ inventory, ...shell }),
    invoice: {
      reviewed,
      mappings: matchInvoiceLinesToInventory(reviewed, inventory).map((found) => ({ ...found, ...confirmed })),
      application: { ...NO_SCAN.application, supplierId: "granos", ...application },
    },
  };
}

const withCode = { lines: [{ id: "l1", description: "Arroz", barcode: "770", quantity: 1, unitPrice: 1 }] };
const staff = (...permissions: string[]) =>
  ({ id: "p", storeId: "s1", name: "P", role: "sales", permissions }) satisfies TeamProfile;
const asPart = (product: InventoryProduct, part: string) => ({
  ...chooseProduct(product.id),
  ...chooseStockPart(product, part),
  associationConfirmed: true,
});

describe("an invoice is applied", () => {
  test.each<[string, Choices, boolean]>([
    ["once its lines and its supplier are known", {}, true],
    ["not without a supplier", { application: { supplierId: "" } }, false],
    ["not while a line isn't confirmed", { mapping: { associationConfirmed: false } }, false],
    ["not while a code isn't confirmed", { draft: withCode }, false],
    ["with its code", { draft: withCode, mapping: { codesConfirmed: true } }, true],
    ["not without lines", { draft: { lines: [] } }, false],
    ["with a box's code, which isn't its units'", { draft: withCode, mapping: { unitsPerPackage: "12" } }, true],
    ["with a new product", { mapping: { ...CREATE_PRODUCT, associationConfirmed: true } }, true],
    ["not to a product that is gone", { mapping: { productId: "gone" } }, false],
    ["not to a product whose variant is missing", { mapping: { productId: "shirt" } }, false],
    ["to a variant", { mapping: asPart(shirt, "red") }, true],
    ["not to a group of supplies", { mapping: { productId: "flours" } }, false],
    ["to one of its supplies", { mapping: asPart(flours, "wheat") }, true],
    ["not on credit for ever", { application: { accounting: "credit" } }, false],
    ["on credit until a day", { application: { accounting: "credit", dueDate: "2026-04-05" } }, true],
    ["not in dollars", { draft: { currency: "USD" } }, false],
    [
      "in dollars where nothing is bought",
      { draft: { currency: "USD", direction: "outbound" }, application: { mode: "inventory_only" } },
      true,
    ],
    ["not without a network", { shell: { isOnline: false } }, false],
    ["not by who may not change the stock", { shell: { actorProfile: staff("invoice_scanner_use") } }, false],
    ["not as an expense by who has no finances", { shell: { actorProfile: staff("inventory_edit") } }, false],
    [
      "by who has none, without an expense",
      { shell: { actorProfile: staff("inventory_edit") }, application: { accounting: "none" } },
      true,
    ],
    [
      "not from somebody whom the cloud doesn't know yet",
      { shell: { suppliers: [{ id: "granos", localFirst: { status: "pending" } } as SupplierRecord] } },
      false,
    ],
    ["not to a sale that isn't named", { draft: { direction: "outbound" }, application: { mode: "reconcile" } }, false],
    [
      "to a sale",
      { draft: { direction: "outbound" }, application: { mode: "reconcile", reconcileTargetId: "v1" } },
      true,
    ],
  ])("%s", (_, choices, isApplied) => {
    const { invoice, shell } = prepare(choices);
    expect(canApplyInvoice(invoice, shell)).toBe(isApplied);
  });
});

test.each<[Choices, ReturnType<typeof findOpenPoint>]>([
  [
    { mapping: { productId: "" }, application: { supplierId: "" } },
    { index: 0, question: "product" },
  ],
  [{ mapping: { productId: "shirt", associationConfirmed: false } }, { index: 0, question: "part" }],
  [
    { draft: withCode, mapping: { associationConfirmed: false } },
    { index: 0, question: "association" },
  ],
  [
    { draft: withCode, application: { supplierId: "" } },
    { index: 0, question: "codes" },
  ],
  [{ application: { supplierId: "", accounting: "credit" } }, { field: "supplierId" }],
  [{}, undefined],
])("of %o a person is asked next for %o", (choices, next) => {
  expect(findOpenPoint(prepare(choices).invoice, inventory)).toEqual(next);
});

test("whatever changes a line's product takes back what was confirmed of it", () => {
  for (const change of [CREATE_PRODUCT, chooseProduct("rice"), chooseProduct(""), chooseStockPart(shirt, "red")]) {
    expect(change).toMatchObject({ associationConfirmed: false, codesConfirmed: false, matchAmbiguous: false });
  }
  expect(confirmAssociation(false)).toEqual({ associationConfirmed: false, codesConfirmed: false });
  expect(chooseStockPart(shirt, "")).not.toHaveProperty("matchType");
});

test("the request says all that was reviewed, and completes what the invoice left out", () => {
  const line = { description: "Arroz", quantity: 3, unitPrice: 2_000, discount: 500, tax: 100, barcode: "770" };
  const { invoice, shell } = prepare({
    draft: { lines: [{ id: "l1", ...line }], totals: { discount: 50, tax: 100 } },
    mapping: { codesConfirmed: true },
    application: { accounting: "credit", dueDate: "2026-04-05" },
  });
  const request = buildInvoiceApplyRequest(invoice, { scanId: "scan-1", storageYear: "2026" }, shell);
  expect(request).toMatchObject({
    storeId: "s1",
    accountOwnerUid: "ana",
    ownerUid: "ana",
    profileId: "ana",
    confirmed: true,
    scanId: "scan-1",
    direction: "inbound",
    mode: "inbound",
    supplierId: "granos",
    supplierNameSnapshot: "Granos SAS",
    accountingAction: "payable",
    purchaseDate: "2026-03-05",
    dueDate: "2026-04-05",
    reconcileTargetType: "sale",
    reconcileTargetId: "",
    totals: { subtotal: 5_500, discount: 50, tax: 100, total: 5_550 },
    invoice: { documentType: "invoice", documentNumber: "FE-1", issuer: { name: "Granos SAS" } },
  });
  expect(request.lines).toEqual([
    {
      lineId: "l1",
      productId: "rice",
      variantId: "",
      componentId: "",
      createNewExplicit: false,
      matchType: "exact",
      associationConfirmed: true,
      variantConfirmed: false,
      applyCodesExplicit: true,
      codesConfirmed: true,
      productName: "Arroz",
      sku: "",
      barcode: "770",
      quantity: 3,
      unitCost: 2_000,
      unitPrice: 2_000,
      discount: 500,
      taxAmount: 100,
      lineTotal: 5_500,
      unitsPerPackage: 1,
    },
  ]);
});

test("boxes are bought as their units, for the same money and without the boxes' codes", () => {
  const line = { description: "Arroz", quantity: 20, unitPrice: 5_474, discount: 100, barcode: "770", sku: "A" };
  const draft = { lines: [{ id: "l1", ...line }], totals: {} };
  const { invoice, shell } = prepare({ draft, mapping: { unitsPerPackage: "100", codesConfirmed: true } });
  expect(listLineCosts(invoice)).toEqual([5_469]);
  const { lines, totals } = buildInvoiceApplyRequest(invoice, { scanId: "scan-1", storageYear: "2026" }, shell);
  expect(totals.total).toBe(109_380);
  expect(lines).toMatchObject([
    {
      quantity: 2_000,
      unitPrice: 54.74,
      discount: 100,
      lineTotal: 109_380,
      sku: "",
      barcode: "",
      packageCodes: ["A", "770"],
    },
  ]);
  const sold = prepare({ draft: { ...draft, direction: "outbound" }, application: { mode: "inventory_only" } });
  const sale = buildInvoiceApplyRequest(sold.invoice, { scanId: "scan-2", storageYear: "2026" }, sold.shell);
  expect(sale.lines[0]).not.toHaveProperty("unitsPerPackage");
});

test.each([
  { application: {}, source: { walletId: "cash", shiftId: "turn" } },
  { application: { shiftId: "" }, source: { walletId: "cash", shiftId: "" } },
  { application: { shiftId: "lacked it" }, source: { walletId: "cash", shiftId: "lacked it" } },
  { application: { shiftId: "lacked less" }, source: { walletId: "cash", shiftId: "" } },
  { application: { walletId: "nequi", shiftId: "turn" }, source: { walletId: "nequi", shiftId: "" } },
])("an invoice that is paid with $application leaves $source", ({ application, source }) => {
  const counted = { name: "Bea", isOwn: false, isCounted: true };
  const drawers = [
    { shiftId: "turn", name: "Ana", isOwn: true, cash: 90_000 },
    { ...counted, shiftId: "lacked it", difference: -90_000 },
    { ...counted, shiftId: "lacked less", difference: -1_000 },
  ];
  const { invoice, shell } = prepare({ application, shell: { drawers } });
  const scan = { scanId: "scan-1", storageYear: "2026" };
  expect(buildInvoiceApplyRequest(invoice, scan, shell)).toMatchObject(source);
});

const dispatched = { direction: "outbound", lowersPrice: false } as const;
const lowered = { direction: "outbound", lowersPrice: true } as const;

test.each([
  [{ ...dispatched, direction: "inbound" }, ["inventory_edit"], false, "inbound"],
  [dispatched, ["inventory_edit", "invoice_scanner_use"], false, "inventory_only"],
  [dispatched, ["invoice_scanner_use"], false, "prepare_pos"],
  [dispatched, ["invoice_scanner_use"], true, "reconcile"],
  [lowered, ["inventory_edit", "invoice_scanner_use"], false, "reconcile"],
] as const)("with %o, who has %s (restaurant: %s) begins with %s", (invoice, held, isRestaurant, mode) => {
  const rights = getScannerRights(staff(...held), isRestaurant);
  expect(chooseFirstApplication(invoice, rights)).toBe(mode);
  if (mode === "reconcile") expect(defaultInvoiceApplication(invoice, rights.moveStock)).toBe(mode);
  expect(listApplications(invoice, isRestaurant)).toContain(mode);
});

test("a note that lowers a price moves nothing", () => {
  expect(listApplications(lowered, false)).toEqual(["reconcile"]);
});

test.each([
  [["orders"], false, []],
  [["invoice_scanner_manage"], true, []],
  [["invoice_scanner_use"], true, ["prepare_pos", "sale"]],
  [["invoice_scanner_use", "orders"], true, ["prepare_pos", "sale", "order"]],
  [["inventory_edit"], true, ["inbound", "inventory_only"]],
])("who has %s may open the scanner (%s) and apply as %s", (held, mayOpen, allowed) => {
  const rights = getScannerRights(staff(...held), false);
  expect(rights.openScanner).toBe(mayOpen);
  const modes = (["inbound", "inventory_only", "prepare_pos"] as const).filter((mode) =>
    mayUseApplication({ mode, reconcileTargetType: "sale" }, rights),
  );
  const targets = (["sale", "order"] as const).filter((reconcileTargetType) =>
    mayUseApplication({ mode: "reconcile", reconcileTargetType }, rights),
  );
  expect([...modes, ...targets]).toEqual(allowed);
});

test("a cart that the cloud prepared takes the place of the invoice's lines", () => {
  const { invoice } = prepare();
  const item = { productId: "rice", name: "Arroz", quantity: 2, invoiceUnitPrice: 2_000 };
  const result = { posDraft: { cart: [{ ...item, sourceLineIds: ["l1", "l2"], variantId: "bag" }, item] } };
  const { draft, mappings } = buildPosDraft(invoice, result);
  expect(draft).toMatchObject({
    documentNumber: "FE-1",
    lines: [{ id: "l1" }, { id: "rice-base", quantity: 2, sku: "" }],
  });
  expect(mappings).toMatchObject([
    { lineId: "l1", variantId: "bag" },
    { lineId: "rice-base", variantId: "", createNewExplicit: false },
  ]);
  expect(buildPosDraft(invoice, {})).toMatchObject({ draft: invoice.reviewed, mappings: invoice.mappings });
});
