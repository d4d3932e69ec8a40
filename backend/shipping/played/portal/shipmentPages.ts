/*
 * Renders two member pages: one with an account's figures, one with its shipments, where guides
 * can be canceled and a carrier's waiting parcels listed. Both start from the shipments stored
 * under the visit's email. The buttons on the shipments page come back as form fields to the same
 * open method. It finishes a cancellation before it reads the list, so the history and the
 * manifest, which share that list, both show the new state.
 */
import { escapeHtml } from "../../../pages";
import { shipmentStates } from "../../guideStates";
import { findShipment, listShipments, type Shipment, saveShipment } from "../shipments";
import { carriers } from "../tariffs";
import { formatPesos, formatTime, type PortalPage, type Visit, writeNotice, writeTable } from "./page";
import { readWallet } from "./walletPages";

export const dashboardPage: PortalPage = {
  title: "Panel",
  isForMembers: true,
  open({ database, email }) {
    const shipments = listShipments(database, email);
    // A guide that still waits for its carrier counts as underway, too. With five shipments, one
    // delivered and one canceled, the cards say 5 and 3, since the first figure includes canceled
    // guides.
    const underway = shipments.filter(({ state }) => !["delivered", "canceled"].includes(state));
    const figures = [
      ["Guías generadas", String(shipments.length)],
      ["Envíos en curso", String(underway.length)],
      ["Saldo disponible", formatPesos(readWallet(database, email).balance)],
    ];
    const cards = figures.map(
      ([name, value]) => `<div class="card padded"><p class="muted">${name}</p><strong>${value}</strong></div>`,
    );
    return {
      html: `<h1>Hola</h1><p class="muted">${escapeHtml(email)}</p><div class="figures">${cards.join("")}</div>`,
    };
  },
};

export const shipmentsPage: PortalPage = {
  title: "Envíos",
  isForMembers: true,
  async open(visit) {
    // The field is there only if a cancel button submitted its form. On a plain visit or a
    // manifest request it is empty, so nothing is canceled and the notice stays empty.
    const guideNumber = visit.form.get("cancel") ?? "";
    const notice = guideNumber && (await cancelShipment(visit, guideNumber));
    // Must follow the cancellation. Read earlier, the row would still offer the button for a guide
    // that was just canceled.
    const shipments = listShipments(visit.database, visit.email);
    const rows = shipments.map((shipment) => [
      ...[shipment.guideNumber, shipment.orderNumber, shipment.carrierName],
      ...[`${shipment.recipient.name}, ${shipment.recipient.city}`, formatPesos(shipment.price)],
      ...[shipmentStates[shipment.state], writeCancelButton(shipment)],
    ]);
    // Rows have one cell more than there are headings: the last one holds the cancel button.
    const headings = ["Guía", "Pedido", "Transportadora", "Destinatario", "Costo", "Estado"];
    const html = `
      <h1>Historial de envíos</h1>
      ${notice}
      ${writeTable(headings, rows, "Todavía no hay guías. Las que generes en Quorvi aparecen aquí.")}
      ${writeManifest(visit.form.get("manifest"), shipments)}`;
    return { html };
  },
};

/**
 * Each row has its own form, and the button's value carries the guide number. Once the parcel has
 * moved or the guide is canceled, the cell stays empty.
 */
function writeCancelButton({ state, guideNumber }: Shipment): string {
  if (state !== "guide_created") return "";
  return `<form><button name="cancel" value="${guideNumber}" aria-label="Anular la guía ${guideNumber}">Anular</button></form>`;
}

/** Cancels a guide. This is only possible in the portal: the carriers accept no cancellation from Quorvi. */
function cancelShipment({ database, email }: Visit, guideNumber: string): Promise<string> {
  return database.change((draft) => {
    // The guide is looked up again inside the change, because the page with the button may be
    // older than the parcel's last step. An unknown guide has no accountEmail, so it gets the same
    // answer as one of another account.
    const shipment = findShipment(draft, guideNumber);
    if (shipment?.accountEmail !== email || shipment.state !== "guide_created") {
      return writeNotice("Esa guía ya no se puede anular.");
    }
    // The row stays, with another state. That keeps it in the history, while readWallet leaves out
    // its amounts and moveShipment no longer moves it.
    saveShipment(draft, { ...shipment, state: "canceled" });
    return writeNotice(`La guía ${guideNumber} quedó anulada.`, "good");
  });
}

/** Writes the list that the carrier's driver signs when taking the parcels. */
function writeManifest(carrierKey: string | null, shipments: Shipment[]): string {
  const options = carriers.map(({ key, name }) => {
    return `<option value="${key}"${key === carrierKey ? " selected" : ""}>${name}</option>`;
  });
  // Before a carrier is chosen the key is null, which matches no shipment, and the table is left
  // out altogether. Parcels leave the manifest as soon as they are in transit.
  const waiting = shipments.filter(
    (shipment) => shipment.carrierKey === carrierKey && shipment.state === "guide_created",
  );
  const rows = waiting.map(({ guideNumber, recipient, kg, createdAt }) => {
    return [guideNumber, recipient.name, recipient.city, `${kg} kg`, formatTime(createdAt)];
  });
  const headings = ["Guía", "Destinatario", "Ciudad", "Peso", "Generada"];
  return `
    <section class="card padded">
      <h2>Manifiesto general</h2>
      <form class="inline">
        <label>Transportadora <select name="manifest">${options.join("")}</select></label>
        <button class="main-action">Manifiesto general</button>
      </form>
    </section>
    ${carrierKey ? writeTable(headings, rows, "Esa transportadora no tiene guías por recoger.") : ""}`;
}
