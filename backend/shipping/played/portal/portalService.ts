import type { Database } from "../../../database";
import { ServiceError } from "../../../errors";
import type { Exchange, Service } from "../../../exchange";
import { drawLabel } from "../drawLabel";
import { LABEL_PATH, openLabelLink } from "../labelLinks";
import { findVisitor, signInPage, startPage } from "./accountPages";
import { PORTAL_PATH, type PortalPage } from "./page";
import { writeMenu, writeShell } from "./shell";
import { dashboardPage, shipmentsPage } from "./shipmentPages";
import { pickupPage, walletPage, withdrawalsPage } from "./walletPages";

/** The pages by their paths, which are those that Quorvi opens. */
const pages: Record<string, PortalPage> = {
  "": startPage,
  "login-top": signInPage,
  dashboard99: dashboardPage,
  "dashboard99/envios-completos": shipmentsPage,
  "dashboard99/cartera-completa": walletPage,
  "dashboard99/retiros": withdrawalsPage,
  "dashboard99/recoleccion": pickupPage,
};

/**
 * Serves the aggregator's own web portal, which Quorvi shows in a frame. Browsers keep no cookies for a page in a
 * frame. So a page arrives empty, and asks for its content with the session that it remembers.
 */
export function createCarrierPortal(database: Database): Service {
  return {
    async handle(exchange) {
      const { path, method } = exchange;
      if (path.startsWith(LABEL_PATH)) return answerLabel(database, exchange);
      const name = path.slice(PORTAL_PATH.length).replace(/^\/|\/$/g, "");
      const page = Object.hasOwn(pages, name) ? pages[name] : undefined;
      if (!page) throw new ServiceError("NOT_FOUND", `The carriers' portal has no page ${path}.`);
      if (method !== "POST") return answerPage(exchange, writeShell(page.title));
      const email = findVisitor(database, exchange.header("X-Session") ?? "");
      if (page.isForMembers && !email) {
        exchange.answerJson({ html: SIGN_IN_FIRST });
        return;
      }
      const form = await exchange.readForm();
      const answer = await page.open({ database, form, email });
      exchange.answerJson(page.isForMembers ? { ...answer, html: writeMenu(listMenu(), name) + answer.html } : answer);
    },
  };
}

const listMenu = () =>
  Object.entries(pages).flatMap(([name, { title, isForMembers }]) => (isForMembers ? [{ name, title }] : []));

const SIGN_IN_FIRST = `
  <h1>No se encuentra el Tocken</h1>
  <p>Inicia sesión para ver esta página.</p>
  <p><a href="${PORTAL_PATH}/login-top">Iniciar sesión</a></p>`;

async function answerLabel(database: Database, exchange: Exchange): Promise<void> {
  const shipment = openLabelLink(database, exchange.path);
  if (shipment) {
    exchange.response.writeHead(200, { "Content-Type": "application/pdf" }).end(await drawLabel(shipment));
    return;
  }
  // Only its content tells that this isn't a label, as with many such addresses.
  answerPage(exchange, writeShell("Enlace vencido", "<h1>Este enlace venció</h1><p>Pide la guía otra vez.</p>"));
}

function answerPage({ response }: Exchange, page: string): void {
  response.writeHead(200, { "Content-Type": "text/html; charset=utf-8" }).end(page);
}
