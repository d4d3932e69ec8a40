import { act } from "react";
import { expect, test, vi } from "vitest";
import type { OrderRecord } from "../../sales/records/saleRecords";
import { click, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { createPosSaleStore } from "../sale/posSaleState";
import { PosSaleProvider } from "../state/PosSaleProvider";
import { createTestShell } from "../testing/posShell";
import { SecondParcelDialog } from "./SecondParcelDialog";

const show = prepareTestPage();

test("the guide of a second parcel comes out of the profit and of what carriers owe, once, also after a failure", async () => {
  const onPersistFinance = vi.fn(async () => {});
  const order = { id: "o1", orderNumber: "QV-1", shipping: { providerAmount: 9_500 } } as unknown as OrderRecord;
  const sale = createPosSaleStore({ secondParcel: order });
  const shell = createTestShell({ actions: { onPersistFinance } });
  show(
    <PosSaleProvider sale={sale} shell={shell}>
      <SecondParcelDialog />
    </PosSaleProvider>,
  );
  const confirm = () => act(async () => click(findButton("Listo")));
  onPersistFinance.mockResolvedValueOnce(undefined).mockRejectedValueOnce(new Error("storage-full"));
  await confirm();
  expect(sale.getState().secondParcel).toBe(order);
  const [first] = onPersistFinance.mock.calls;
  onPersistFinance.mockClear();
  await confirm();
  const ids = onPersistFinance.mock.calls.flat().map(({ id }: { id: string }) => id);
  expect(onPersistFinance.mock.calls).toEqual([
    [expect.objectContaining({ financeScope: "cash_on_delivery_wallet", direction: "debit", amount: 9_500 })],
    [expect.objectContaining({ type: "profit", direction: "debit", amount: 9_500 })],
  ]);
  expect(first).toEqual([expect.objectContaining({ id: ids[0] })]);
  expect(sale.getState().secondParcel).toBeNull();
});
