/*
 * Opens the cancellation dialog for one of two example orders. A click puts the record in state,
 * OrderRow turns it into the entry that the dialog expects, and closing sets the state back to
 * null, which unmounts the dialog.
 */
import { useState } from "react";
import type { Fields } from "../src/core/rules/cloudValues";
import { CancelOrderDialog } from "../src/orders/cancellation/CancelOrderDialog";
import { OrderRow } from "../src/orders/list/orderRow";
import { createTestShell } from "../src/pos/testing/posShell";
import { QuorviSecondaryButton } from "../src/ui/controls/QuorviButtons";
import { Section } from "./Section";

/** Both cancellations need a network, and say so when there is none. */
const ORDERS: Record<string, Fields> = {
  "Anular pedido": { id: "abonado", financeId: "abono" },
  "Anular pedido con guía": {
    id: "enviado",
    shipping: { envios99: { provider: "99envios", guideNumber: "240048591" } },
  },
};

export function OrderCancellation() {
  const [order, setOrder] = useState<Fields | null>(null);
  const [notice, setNotice] = useState("");
  // The dialog reports through this shell: showNotification is the state setter itself, so the
  // text it is called with appears in the output element. Being offline is fixed here, which keeps
  // both orders on the path without a network.
  const shell = createTestShell({ settings: { isOnline: false }, actions: { showNotification: setNotice } });
  return (
    <Section title="Anulación de pedidos">
      <div className="flex flex-wrap gap-2">
        {Object.entries(ORDERS).map(([name, record]) => (
          <QuorviSecondaryButton key={name} onClick={() => setOrder(record)}>
            {name}
          </QuorviSecondaryButton>
        ))}
      </div>
      <output className="text-muted">{notice}</output>
      {order && (
        <CancelOrderDialog entry={new OrderRow("order", order).entry} shell={shell} onClose={() => setOrder(null)} />
      )}
    </Section>
  );
}
