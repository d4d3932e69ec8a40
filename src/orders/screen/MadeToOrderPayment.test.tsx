import { act, type ComponentProps } from "react";
import { expect, test, vi } from "vitest";
import { click, find, findButton, insert, prepareTestPage } from "../../ui/controls/testing/testPage";
import { MadeToOrderPayment } from "./MadeToOrderPayment";

const show = prepareTestPage();
const cake = {
  id: "o",
  orderNumber: "QV-7",
  customerName: "Eva",
  customOrder: { enabled: true },
  madeToOrderDownPayment: { enabled: true, amount: 30_000, remainingAmount: 50_000 },
};

function open(
  onAddMadeToOrderPayment: () => Promise<unknown>,
  order = cake,
  drawers: ComponentProps<typeof MadeToOrderPayment>["drawers"] = [],
) {
  const onClose = vi.fn();
  const showNotification = vi.fn();
  show(
    <MadeToOrderPayment
      order={order}
      onAddMadeToOrderPayment={onAddMadeToOrderPayment}
      transferAccountName="Nequi"
      drawers={drawers}
      showNotification={showNotification}
      onClose={onClose}
    />,
  );
  return { onClose, showNotification };
}

test("a part of the balance is taken, or all of it, and what fails can be tried again", async () => {
  const pay = vi.fn().mockRejectedValueOnce(new Error("Este pedido no tiene saldo pendiente.")).mockResolvedValue({});
  const { onClose, showNotification } = open(pay);
  const button = findButton("Registrar abono");
  insert(find<HTMLInputElement>("input"), "50001");
  expect(button.disabled).toBe(true);
  expect(find("[role=status]").textContent).toContain("no puede superar el saldo pendiente");
  find<HTMLInputElement>("input").select();
  insert(find<HTMLInputElement>("input"), "50000");
  expect(button.disabled).toBe(false);
  find<HTMLInputElement>("input").select();
  insert(find<HTMLInputElement>("input"), "20000");
  expect(find("[data-quorvi-modal-body]").textContent).toContain("Saldo despues del abono$\u00a030.000");
  await act(async () => button.click());
  expect(showNotification).toHaveBeenLastCalledWith("Este pedido no tiene saldo pendiente.", "error");
  expect(onClose).not.toHaveBeenCalled();
  click(findButton("PagoEfectivo"));
  click(findButton("Transferencia"));
  expect(findButton("PagoTransferenciaNequi")).toBeDefined();
  await act(async () => button.click());
  const order = expect.objectContaining({ id: "o" });
  expect(pay).toHaveBeenLastCalledWith({ order, amount: 20_000, paymentMethod: "Transferencia" });
  expect(showNotification).toHaveBeenLastCalledWith("Abono registrado correctamente.", "success");
  expect(onClose).toHaveBeenCalledOnce();
});

const own = { shiftId: "t1", name: "Belén", isOwn: true };
const other = { shiftId: "t2", name: "Carmen", isOwn: false };
const yesterday = { shiftId: "t0", name: "Belén", isOwn: false, isCounted: true, difference: 300 };

test.each([
  { where: "the only drawer", drawers: [own, yesterday], taken: {} },
  { where: "a colleague's drawer", drawers: [own, other], drawer: "A la caja de Carmen", taken: { shiftId: "t2" } },
])("cash that lies in $where is noted there", async ({ drawers, drawer, taken }) => {
  vi.stubGlobal("matchMedia", () => ({ matches: false }));
  const pay = vi.fn().mockResolvedValue({});
  open(pay, cake, drawers);
  insert(find<HTMLInputElement>("input"), "20000");
  if (drawer) {
    click(findButton("¿A qué caja entra?: A la caja de Belén"));
    click(findButton(drawer));
  }
  await act(async () => findButton("Registrar abono").click());
  expect(pay).toHaveBeenCalledWith({ order: cake, amount: 20_000, paymentMethod: "Efectivo", ...taken });
});

test("a payment doesn't change what a carrier's guide collects", () => {
  const guided = (AplicaContrapago: boolean) => ({
    ...cake,
    shipping: { envios99: { provider: "99envios", guideNumber: "77", AplicaContrapago } },
  });
  open(vi.fn(), guided(false));
  expect(document.body.textContent).not.toContain("La guía seguirá cobrando");
  open(vi.fn(), guided(true));
  expect(document.body.textContent).toContain("La guía seguirá cobrando el saldo de antes");
});
