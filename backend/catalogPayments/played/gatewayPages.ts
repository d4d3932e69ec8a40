import type { Database } from "../../database";
import { ServiceError } from "../../errors";
import type { Exchange, Service } from "../../exchange";
import { escapeHtml, pageStyle } from "../../pages";
import type { GatewayOutcome } from "../../services/gateways";
import { getGatewayDecimals } from "../gatewayMoney";
import { type NoticeReader, receiveNotice } from "../gatewayNotices";
import { findOpenedPayment, getGatewayLabel, type OpenedPayment } from "../gateways";
import { GATEWAY_PATH, signNotice } from "./sampleGateways";

/** What can happen to a payment next, by its current state. */
const CHOICES: Record<string, { outcome: GatewayOutcome; label: string }[]> = {
  open: [
    { outcome: "approved", label: "Pagado" },
    { outcome: "declined", label: "Rechazado" },
    { outcome: "cancelled", label: "Cancelado por el comprador" },
    { outcome: "failed", label: "Error de la pasarela" },
    { outcome: "expired", label: "Vencido" },
  ],
  approved: [
    { outcome: "refunded", label: "Devolver el dinero" },
    { outcome: "chargeback", label: "Contracargo del banco" },
  ],
};

const STATES: Record<string, string> = {
  open: "Elige qué pasa con este pago.",
  approved: "Este pago fue aprobado.",
  declined: "Este pago fue rechazado.",
  cancelled: "Este pago fue cancelado.",
  failed: "Este pago falló.",
  expired: "Este pago venció.",
  refunded: "El dinero de este pago fue devuelto.",
  chargeback: "El banco devolvió el dinero de este pago.",
};

/**
 * Stands in for the gateways' own pages: whoever tries the shop decides what becomes of a payment. The cloud learns of
 * it by a signed notice, as from any gateway, and then the buyer goes back to the catalog.
 */
export function createGatewayPages(database: Database, notices: NoticeReader): Service {
  return {
    async handle(exchange) {
      const sessionId = decodeURIComponent(exchange.path.slice(GATEWAY_PATH.length + 1));
      const payment = findOpenedPayment(database, sessionId);
      if (!payment) throw new ServiceError("NOT_FOUND", "The gateway knows no such payment.");
      if (exchange.method !== "POST") return answerPage(exchange, payment);
      const form = await exchange.readForm();
      const choice = CHOICES[payment.state]?.find(({ outcome }) => outcome === form.get("outcome"));
      // Without a choice, the buyer comes back before the gateway knows anything.
      if (choice) {
        const notice = signNotice(payment, choice.outcome, database.secrets.open(payment.sealedEventSecret));
        await receiveNotice(notices, notice);
      }
      exchange.response.writeHead(303, { Location: payment.returnUrl }).end();
    },
  };
}

function answerPage(exchange: Exchange, payment: OpenedPayment): void {
  const { amount, currency, storeName, orderNumber, state } = payment;
  const price = amount.toLocaleString("es-CO", {
    style: "currency",
    currency,
    minimumFractionDigits: getGatewayDecimals(currency),
    maximumFractionDigits: getGatewayDecimals(currency),
  });
  const choices = (CHOICES[state] ?? []).map(({ outcome, label }, index) => {
    return `<button name="outcome" value="${outcome}"${index === 0 && state === "open" ? ' class="main-action"' : ""}>${label}</button>`;
  });
  const back = state === "open" ? "Volver sin respuesta de la pasarela" : "Volver a la tienda";
  const label = escapeHtml(getGatewayLabel(payment));
  exchange.answerPage(`<!doctype html>
<html lang="es">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${label} de prueba</title>
<style>${pageStyle}${STYLE}</style>
</head>
<body>
<main class="card">
  <p class="muted">${label} de prueba: aquí no se cobra nada.</p>
  <h1>${escapeHtml(storeName)}</h1>
  <p>Pedido ${escapeHtml(orderNumber)}</p>
  <strong>${escapeHtml(price)}</strong>
  <p role="status">${STATES[state] ?? ""}</p>
  <form method="post">${choices.join("")}<button>${back}</button></form>
</main>
</body>
</html>`);
}

const STYLE = `
  body { padding: 24px 16px; }
  main { display: grid; gap: 12px; max-width: 420px; margin: 0 auto; padding: 20px; }
  strong { font-size: 28px; line-height: 36px; font-variant-numeric: tabular-nums; }
  form { display: grid; gap: 8px; }
  form button:not(.main-action) {
    min-height: 44px; padding: 8px 16px; border: 1px solid var(--line); border-radius: 8px;
    background: none; color: var(--ink); font: inherit; font-weight: 500; cursor: pointer;
  }
  form button:hover { background: var(--hover); }
  form .main-action:hover { background: var(--brand); }
`;
