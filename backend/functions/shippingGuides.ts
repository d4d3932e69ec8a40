import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, FunctionGroup } from "../functionCall";
import { openStore } from "../openStore";
import { readText } from "../plainData";
import { type Right, shippingStaff } from "../profileRights";
import { requireConnectedEmail } from "../shipping/carrierAccounts";
import { drawLabel } from "../shipping/drawLabel";
import { GuideDesk } from "../shipping/guideRequests";
import { addLabelLink } from "../shipping/labelLinks";

/** Guides of 99Envios, from the request to the delivery. `shipping.ts` says how a test chooses what comes of them. */
export const shippingGuideFunctions: FunctionGroup = {
  shippingCreatePreShipment99Envios(request, call) {
    const { place, account } = openStore(request, call, [shippingStaff]);
    const email = requireConnectedEmail(call.draft, account, place);
    return describeAnswer(openDesk(request, call).request(request, email, call.wantedOutcome));
  },

  shippingGetGuideStatus99Envios: (request, call) => describeAnswer(openDesk(request, call).readShipment()),

  shippingResetMissingGuide99Envios: {
    async inSteps(request, step) {
      // A device may have written an older guide on the order. Whoever is refused for it must see the one that it has.
      await step((call) => void openDesk(request, call, [shippingStaff]).readShipment());
      return step((call) => ({ ok: true, ...openDesk(request, call, [shippingStaff]).reset(request) }));
    },
  },

  shippingGetGuidePdf99Envios: {
    async inSteps(request, step) {
      const { shipment, downloadUrl, isExpired } = await step((call) => {
        const shipment = openDesk(request, call).findParcel();
        const isExpired = call.wantedOutcome === "web-page";
        const downloadUrl = call.toAddress(addLabelLink(call.draft, shipment, isExpired ? 0 : undefined));
        return { shipment, downloadUrl, isExpired };
      });
      const label = { downloadUrl, mimeType: "application/pdf" };
      if (isExpired) return { ok: true, guideNumber: shipment.guideNumber, label };
      const pdfBase64 = Buffer.from(await drawLabel(shipment)).toString("base64");
      return { ok: true, guideNumber: shipment.guideNumber, label, pdfBase64 };
    },
  },

  shippingRefreshStatus99Envios: (request, call) => describeAnswer(openDesk(request, call).track()),
};

function openDesk(request: PlainRecord, call: FunctionCall, rights: Right[] = []): GuideDesk {
  const { account, place } = openStore(request, call, rights);
  return new GuideDesk(call.draft, account, place, readText(request, "orderId"));
}

function describeAnswer(shipping: PlainRecord): PlainRecord {
  const { status, statusLabel, guideNumber, providerRef, realGuideCreated, generationStatus } = shipping;
  return {
    ok: true,
    status,
    statusLabel,
    guideNumber,
    providerRef,
    realGuideCreated,
    jobStatus: generationStatus,
    shipping,
  };
}
