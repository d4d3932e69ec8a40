import { beforeEach, expect, test } from "vitest";
import { useNotices } from "../services/notices";
import { useCollections } from "../state/collections";
import { useNavigation } from "../state/navigation";
import { useRequests } from "../state/requests";
import { useSession } from "../state/session";
import { onInvoiceCartTaken, onPrepareInvoiceScannerPosDraft } from "./scannedInvoices";

beforeEach(() => {
  useSession.setState({
    activeStoreId: "s1",
    selectedProfile: { id: "ana", storeId: "s1", name: "Ana", role: "master" },
  });
  useCollections.setState({ inventory: [{ id: "soap", storeId: "s1", name: "Jabón", price: 3_000, stock: 5 }] });
  useNavigation.setState({ activeTab: "suppliers" });
});

test("a scanned invoice waits for the sale screen, unless it can't be sold", async () => {
  const prepare = (quantity: number) =>
    onPrepareInvoiceScannerPosDraft({
      draft: { documentNumber: "FE-1", lines: [{ quantity, barcode: "", sku: "" }] },
      mappings: [{ productId: "soap", variantId: "", createNewExplicit: false }],
    });
  await expect(prepare(9)).rejects.toThrow("invoice-scanner-pos-insufficient-stock");
  expect(useNavigation.getState().activeTab).toBe("suppliers");
  await prepare(2);
  const { invoiceCart } = useRequests.getState();
  expect(invoiceCart).toMatchObject({ documentNumber: "FE-1", lines: [{ id: "soap", quantity: 2 }] });
  expect(useNavigation.getState().activeTab).toBe("pos");
  expect(useNotices.getState().notification).toMatchObject({ msg: expect.stringMatching(/^Borrador preparado/) });
  const take = () => invoiceCart && onInvoiceCartTaken(invoiceCart);
  expect([take(), take()]).toEqual([true, false]);
  expect(useRequests.getState().invoiceCart).toBeNull();
});
