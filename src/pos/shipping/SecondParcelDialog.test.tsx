/*
 * Tests what confirming the dialog for a second parcel writes to the books. The cases differ in
 * who is signed in and in who pays for guides, which decides how many records are saved and
 * against which wallet. A failed save must leave the dialog open so that the same records can be
 * sent again.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import type { TeamProfile } from "../../core/rules/profiles";
import type { OrderRecord } from "../../sales/records/saleRecords";
import { click, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { createPosSaleStore } from "../sale/posSaleState";
import type { PosSettings } from "../sale/posShell";
import { PosSaleProvider } from "../state/PosSaleProvider";
import { createTestShell } from "../testing/posShell";
import { SecondParcelDialog } from "./SecondParcelDialog";

const show = prepareTestPage();
/**
 * The asynchronous form of act lets the saves that follow the click finish before anything is
 * checked.
 */
const confirm = () => act(async () => click(findButton("Listo")));
const owner: TeamProfile = { id: "ana", storeId: "store", name: "Ana", role: "master", isOwner: true };

/**
 * The order's earlier shipping cost 9,500. The cost form starts from it, so the tests confirm that
 * amount without typing.
 */
function open(settings: Partial<PosSettings>, paid: Partial<OrderRecord> = {}) {
  const onPersistFinance = vi.fn(async () => {});
  const shipping = { providerAmount: 9_500 };
  const order = { id: "o1", orderNumber: "QV-1", shipping, ...paid } as unknown as OrderRecord;
  const sale = createPosSaleStore({ secondParcel: order });
  const shell = createTestShell({ settings, actions: { onPersistFinance } });
  show(
    <PosSaleProvider sale={sale} shell={shell}>
      <SecondParcelDialog />
    </PosSaleProvider>,
  );
  return { order, sale, onPersistFinance };
}

test("the guide of a second parcel comes out of the profit and of what carriers owe, once, also after a failure", async () => {
  const { order, sale, onPersistFinance } = open({ selectedProfile: owner });
  // The first record is saved and the second refused, which leaves the cost half booked, the
  // hardest state to resume from.
  onPersistFinance.mockResolvedValueOnce(undefined).mockRejectedValueOnce(new Error("storage-full"));
  await confirm();
  expect(sale.getState().secondParcel).toBe(order);
  // Taken before the calls are cleared, to compare the first attempt's record with the one of the
  // retry.
  const [first] = onPersistFinance.mock.calls;
  onPersistFinance.mockClear();
  await confirm();
  const ids = onPersistFinance.mock.calls.flat().map(({ id }: { id: string }) => id);
  expect(onPersistFinance.mock.calls).toEqual([
    [expect.objectContaining({ financeScope: "cash_on_delivery_wallet", direction: "debit", amount: 9_500 })],
    [expect.objectContaining({ type: "profit", direction: "debit", amount: 9_500 })],
  ]);
  // The retry sends the first record with the same id as before, so it can be recognised as the
  // one already saved and not as a second cost.
  expect(first).toEqual([expect.objectContaining({ id: ids[0] })]);
  expect(sale.getState().secondParcel).toBeNull();
});

// The order was paid into "nequi", so that wallet bears the 9,500. A single record is written:
// nothing is taken from what the carriers owe.
test("where the store's own accounts pay for guides, that of the buyer's money has paid the second one, too", async () => {
  const paid = { paymentMethod: "Transferencia", financeWalletId: "nequi" };
  const { onPersistFinance } = open({ selectedProfile: owner, paysForGuides: true }, paid);
  await confirm();
  const cost = { type: "profit", direction: "debit", amount: 9_500, walletId: "nequi" };
  expect(onPersistFinance.mock.calls).toEqual([[expect.objectContaining(cost)]]);
});

// A sales role without bookkeeping can still finish the dialog: it closes without saving anything.
test("who doesn't keep the books reads that somebody has to note the price, and the cloud is asked for nothing", async () => {
  const selectedProfile: TeamProfile = { id: "luis", storeId: "store", name: "Luis", role: "sales" };
  const { sale, onPersistFinance } = open({ selectedProfile });
  expect(document.body.textContent).toContain("Pide que anoten en Finanzas lo que cueste.");
  await confirm();
  expect(onPersistFinance).not.toHaveBeenCalled();
  expect(sale.getState().secondParcel).toBeNull();
});
