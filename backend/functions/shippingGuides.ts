import { refuse, ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, FunctionGroup, RunStep } from "../functionCall";
import { openStore } from "../openStore";
import { readText } from "../plainData";
import { orderKeeper, type Right } from "../rights/profileRights";
import { findCarrierAccess, requireCarrierAccess } from "../shipping/carrierAccounts";
import { GuideDesk } from "../shipping/guideRequests";

/**
 * Manages guides of 99Envios, from the request to the delivery. `shipping.ts` says how a test chooses their outcome.
 */
export const shippingGuideFunctions: FunctionGroup = {
  shippingCreatePreShipment99Envios: {
    async inSteps(request, step) {
      const { carriers, access, begun } = await step((call) => {
        const carriers = call.requireService("carriers");
        const { place, account } = openStore(request, call, [orderKeeper]);
        const { email, access } = requireCarrierAccess(call, account, place);
        return { carriers, access, begun: openDesk(request, call).begin(request, email) };
      });
      if ("shipment" in begun) return describeAnswer(begun.shipment);
      const answer = await carriers.createGuide(begun.request, begun.parcel, access).catch(async (error: unknown) => {
        if (error instanceof ServiceError) {
          await step((call) => openDesk(request, call).takeBack(begun));
          throw error;
        }
        // There may be a guide: a person has to look before another one is paid.
        console.error("Nobody knows whether a guide was made:", error);
        return { state: "unconfirmed", guideNumber: "", jobId: "" } as const;
      });
      return step((call) => describeAnswer(openDesk(request, call).settle(begun.attempt, answer)));
    },
  },

  shippingGetGuideStatus99Envios: {
    async inSteps(request, step) {
      await askForQueued(request, step);
      return step((call) => describeAnswer(openDesk(request, call).readShipment()));
    },
  },

  shippingResetMissingGuide99Envios: {
    async inSteps(request, step) {
      const { carriers, access } = await askForQueued(request, step, [orderKeeper]);
      // A device may have written an older guide to the order. If the existing guide is the reason for a refusal,
      // people have to see that one.
      await step((call) => void openDesk(request, call, [orderKeeper]).readShipment());
      const guideNumber = await step((call) => openDesk(request, call, [orderKeeper]).findMissingGuide(request));
      // Another guide has to be paid, too. A person's word isn't enough for that.
      if (guideNumber && (await carriers.hasGuide(guideNumber, access))) {
        throw refuse(`99Envios sí tiene la guía ${guideNumber}. Si no la vas a usar, anúlala primero en su portal.`);
      }
      return step((call) => ({ ok: true, ...openDesk(request, call, [orderKeeper]).reset(request) }));
    },
  },

  shippingGetGuidePdf99Envios: {
    async inSteps(request, step) {
      const { carriers, guideNumber, access } = await findGuide(request, step);
      const { downloadUrl, pdf } = await carriers.getLabel(guideNumber, access);
      const label = { downloadUrl, mimeType: "application/pdf" };
      return { ok: true, guideNumber, label, ...(pdf && { pdfBase64: Buffer.from(pdf).toString("base64") }) };
    },
  },

  shippingRefreshStatus99Envios: {
    async inSteps(request, step) {
      const { carriers, guideNumber, access } = await findGuide(request, step);
      const state = await carriers.findParcelState(guideNumber, access);
      return step((call) => describeAnswer(openDesk(request, call).noteParcelState(state)));
    },
  },
};

/**
 * Finds out what became of a queued guide, whenever somebody asks for an order's guide. Returns what is needed to ask
 * the carriers for more.
 */
async function askForQueued(request: PlainRecord, step: RunStep, rights: Right[] = []) {
  const { carriers, access, queued } = await step((call) => {
    const carriers = call.requireService("carriers");
    const { account, place } = openStore(request, call, rights);
    const { access = "" } = findCarrierAccess(call, account, place) ?? {};
    return { carriers, access, queued: openDesk(request, call, rights).findQueued() };
  });
  // Without an answer the guide stays queued, and the next request asks again.
  const answer = queued && (await carriers.findGuide(queued.jobId, access).catch(console.warn));
  if (answer) await step((call) => void openDesk(request, call, rights).settle(queued.attempt, answer));
  return { carriers, access };
}

async function findGuide(request: PlainRecord, step: RunStep) {
  const { carriers, access } = await askForQueued(request, step);
  const guideNumber = await step((call) => openDesk(request, call).requireGuide());
  return { carriers, access, guideNumber };
}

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
