import { catalogClient } from "../../core/backend/backendClients";
import { describeFailure } from "../../core/backend/refusals";
import { toFields } from "../../core/rules/cloudValues";
import type { StoreRow } from "../../core/rules/storeRow";
import { firstText } from "../../core/rules/text";
import { repeatUnanswered } from "../../pos/commit/inCloud/repeatUnanswered";
import { describeRefusal } from "../../pos/inbox/manualTransfer";
import type { OrderListEntry } from "../../sales/records/orderListEntry";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";
import type { BuyerPaymentDecision } from "../card/orderActions";
import type { OrderDeliveryShell } from "./orderFlowShell";
import type { OrderTasks } from "./orderTasks";

interface BuyerPaymentsPage {
  shell: Pick<OrderDeliveryShell, "settings" | "actions">;
  tasks: OrderTasks;
}

interface Decision {
  question: Pick<ConfirmRequest, "title" | "msg" | "confirmText" | "waitSeconds" | "danger">;
  /** The client's method that has the cloud do it. */
  method: "confirmTransfer" | "rejectTransfer" | "cancelTransfer" | "confirmPaidOrder" | "rejectPaidOrder";
  notice: string;
}

const transferDecisions: Record<BuyerPaymentDecision, Decision> = {
  confirm: {
    question: {
      title: "Confirmar transferencia",
      msg: "Confirma que el dinero ya fue recibido. Quorvi creara la venta, el cliente y los movimientos correspondientes una sola vez.",
      confirmText: "Confirmar pago",
      waitSeconds: 2,
      danger: false,
    },
    method: "confirmTransfer",
    notice: "Transferencia confirmada.",
  },
  reject: {
    question: {
      title: "Rechazar transferencia",
      confirmText: "Rechazar",
      waitSeconds: 1,
    },
    method: "rejectTransfer",
    notice: "Transferencia rechazada.",
  },
  cancel: {
    question: {
      title: "Cancelar orden",
      confirmText: "Cancelar orden",
      waitSeconds: 1,
    },
    method: "cancelTransfer",
    notice: "Orden cancelada.",
  },
};

const paidOrderDecisions: Record<"confirm" | "reject", Decision> = {
  confirm: {
    question: {
      title: "Confirmar pedido pagado",
      msg: "Confirma que la tienda acepta este pedido. El inventario ya esta reservado y no se descontara nuevamente.",
      confirmText: "Confirmar pedido",
      waitSeconds: 1,
      danger: false,
    },
    method: "confirmPaidOrder",
    notice: "Pedido confirmado y enviado a preparacion.",
  },
  reject: {
    question: {
      title: "Rechazar y devolver dinero",
      msg: "Se solicitara la devolucion a la pasarela y el inventario reservado se liberara solamente cuando la operacion sea aceptada.",
      confirmText: "Rechazar y devolver",
      waitSeconds: 2,
    },
    method: "rejectPaidOrder",
    notice: "Pedido rechazado y devolucion solicitada.",
  },
};

/** The buyer says to have sent the money, and the store has looked into its account. */
export function decideCatalogTransfer(
  order: OrderListEntry,
  decision: BuyerPaymentDecision,
  page: BuyerPaymentsPage,
): void {
  const { question, ...decided } = transferDecisions[decision];
  const asked = { msg: describeRefusal(order), ...question };
  askBeforeDeciding(order, page, { ...decided, question: asked }, "No fue posible actualizar esta transferencia.");
}

/** The gateway has the money, and the store takes the order or gives the money back. */
export function decidePaidCatalogOrder(
  order: OrderListEntry,
  decision: "confirm" | "reject",
  page: BuyerPaymentsPage,
): void {
  askBeforeDeciding(order, page, paidOrderDecisions[decision], "No fue posible actualizar este pedido pagado.");
}

/**
 * Asks, then decides, one payment at a time on the whole page. The cloud takes each decision once, however often it is
 * sent.
 */
function askBeforeDeciding(
  order: OrderListEntry,
  { shell, tasks }: BuyerPaymentsPage,
  { question, method, notice }: Decision,
  failureText: string,
): void {
  const sessionId = firstText(toFields(order.catalogPayment).sessionId);
  if (!sessionId || tasks.isRunning("buyerPayment")) return;
  const { shippingOwnerUid: ownerUid, activeStoreId: storeId } = shell.settings;
  const { setConfirmDialog, showNotification, onCloudRecordsWritten } = shell.actions;
  const decide = async () => {
    try {
      // Named, since whoever sells can add an order of a little money that has another one's payment.
      const send = () => catalogClient[method]({ ownerUid, storeId, sessionId, orderId: order.id });
      const { order: decided } = toFields(await repeatUnanswered<unknown>(send));
      // Otherwise the order would look undecided until the cloud's copy arrives.
      if (decided) onCloudRecordsWritten("orders", [decided as StoreRow]);
      showNotification(notice, "success");
    } catch (error) {
      showNotification(describeFailure(error, failureText), "error");
    }
  };
  setConfirmDialog({ ...question, action: () => tasks.run("buyerPayment", order.id, decide) });
}
