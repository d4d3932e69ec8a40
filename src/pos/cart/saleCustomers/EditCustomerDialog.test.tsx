import { act } from "react";
import { expect, test, vi } from "vitest";
import type { CustomerRecord } from "../../../customers/customerRecord";
import { find, findButton, insert, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { createPosSaleStore } from "../../sale/posSaleState";
import { PosSaleProvider } from "../../state/PosSaleProvider";
import { createTestShell } from "../../testing/posShell";
import { EditCustomerDialog } from "./EditCustomerDialog";

const show = prepareTestPage();

test("a cashier who adds a city changes back nothing that somebody corrected before or meanwhile", async () => {
  vi.stubGlobal("matchMedia", () => ({ matches: false }));
  const yesterday: CustomerRecord = { id: "marta", storeId: "store", name: "Marta", phone: "300", document: "10" };
  const sale = createPosSaleStore({ selectedCustomer: yesterday });
  const onPersistCustomer = vi.fn(async (saved: Partial<CustomerRecord>) => ({ ...saved, id: "marta" }));
  const showWith = (marta: CustomerRecord) =>
    show(
      <PosSaleProvider
        sale={sale}
        shell={createTestShell({ data: { activeCustomers: [marta] }, actions: { onPersistCustomer } })}
      >
        <EditCustomerDialog onClose={() => {}} />
      </PosSaleProvider>,
    );
  const today = { ...yesterday, email: "marta@correo.co" };
  showWith(today);
  expect(find<HTMLInputElement>("#pos-client-email").value).toBe("marta@correo.co");

  showWith({ ...today, phone: "311", address: "Calle 1" });
  insert(find<HTMLInputElement>("#pos-client-city"), "cali");
  await act(async () => findButton("Guardar").click());
  expect(onPersistCustomer.mock.lastCall).toEqual([{ id: "marta", storeId: "store", city: "Cali" }]);
  expect(sale.getState().selectedCustomer).toMatchObject({ phone: "311", address: "Calle 1", city: "Cali" });
});
