/*
 * Simulates the shipping aggregator on top of the local store: sign-in, quotes, guides, tracking
 * and labels. A wanted outcome, or else the parcel's observation, decides how a request for a
 * guide ends. The guide is created at once or queued under a job id. Both findGuide and the
 * follower that delivers queued guides settle a job through findQueuedGuide, which adds the
 * shipment once the wait is over and remembers its number. Asking for a parcel's state also moves
 * it on.
 */
import { slugify } from "../../../src/core/rules/text";
import { addTime } from "../../chance";
import type { Draft, RunChange } from "../../draft";
import type { Carriers, GuideAnswer, ParcelOrder } from "../../services/carriers";
import { refuseAsCarrier } from "../refusals";
import { drawLabel } from "./drawLabel";
import { addLabelLink } from "./labelLinks";
import { listPickupOffices } from "./pickupOffices";
import { quoteParcel } from "./quotes";
import { findCarrierAccount, isCarrierPassword } from "./sampleAccounts";
import { addShipment, findShipment, moveShipment, type Shipment } from "./shipments";
import { findCarrier } from "./tariffs";

/** What a request for a guide can lead to, apart from the guide. */
type GuideOutcome = "queued" | "queued-then-failed" | "unconfirmed" | "refused";

/** How long a queued guide takes. */
export const GUIDE_QUEUE_MS = 3_000;

const QUEUE_TABLE = "carrier-queue";
/**
 * One day, counted from the latest write, so finishing a guide starts the period anew. A job
 * without a row is reported as failed.
 */
const KEPT_MS = 24 * 60 * 60_000;

/**
 * Keeps the whole order, because the shipment is only added when the wait ends. Whether the job
 * will fail is settled at the start but stays hidden until endsAt.
 */
interface QueuedGuide {
  parcel: ParcelOrder;
  endsAt: string;
  willFail: boolean;
  /** The number of the guide. Empty until it is ready. */
  guideNumber: string;
}

/**
 * The wanted outcome is one text for all methods: quoteParcel looks for "without", createGuide for
 * a guide's outcome and getLabel for "web-page". Empty means the usual course.
 */
interface Surroundings {
  change: RunChange;
  backendUrl: string;
  wantedOutcome: string;
}

/**
 * Creates 99Envios as the local backend simulates it. `../functions/shipping.ts` lists the outcomes that a test can ask
 * for.
 */
export function createSampleCarriers({ change, backendUrl, wantedOutcome }: Surroundings): Carriers {
  const requireShipment = (draft: Draft, guideNumber: string): Shipment => {
    const shipment = findShipment(draft, guideNumber);
    if (shipment) return shipment;
    throw refuseAsCarrier("99Envios no tiene una guía de este pedido.", 404);
  };
  return {
    async openAccount(email, password) {
      // The account may be missing. That isn't refused yet, since isCarrierPassword then compares
      // with the sample account, which has no row of its own at first.
      const account = await change((draft) => findCarrierAccount(draft, email));
      if (await isCarrierPassword(account, email, password)) return `session of ${email}`;
      throw refuseAsCarrier("El correo o la contraseña de 99Envios no son correctos.", 401);
    },
    async quoteParcel(quoteRequest) {
      // "without tcc envia" silences tcc and envia. Any other first word, or an empty text,
      // silences nobody.
      const [silence, ...silentCarriers] = wantedOutcome.split(" ");
      return quoteParcel(quoteRequest, silence === "without" ? silentCarriers : []);
    },
    listPickupOffices: async (carrier, cityDane) => listPickupOffices(carrier, cityDane),
    async createGuide(_request, parcel) {
      if (!findCarrier(parcel.carrierKey)) throw refuseAsCarrier("99Envios no trabaja con esa transportadora.");
      // The wanted outcome goes first, and the observation counts only if it is empty. Texts meant
      // for other methods, such as "web-page", match nothing below and lead to a normal guide.
      const outcome = wantedOutcome || findWrittenOutcome(parcel.observation);
      if (outcome === "refused") throw refuseAsCarrier("La transportadora no recibe paquetes en esa dirección.");
      // A plain error instead of a carrier's refusal, so that it stands for a missing answer. Like
      // the refusals above, it comes before the change and leaves no shipment or job behind.
      if (outcome === "unconfirmed") throw new Error("A test wanted no answer to a request for a guide.");
      return change((draft) => {
        if (!outcome.startsWith("queued")) return describeCreated(addShipment(draft, parcel).guideNumber);
        const jobId = draft.newId();
        const endsAt = addTime(draft.now, GUIDE_QUEUE_MS);
        keepQueued(draft, jobId, { parcel, endsAt, willFail: outcome === "queued-then-failed", guideNumber: "" });
        return { state: "queued", guideNumber: "", jobId };
      });
    },
    findGuide: (jobId) => change((draft) => findQueuedGuide(draft, jobId)),
    // A guide that was never created and a canceled one both give false: the missing shipment's
    // state is undefined, which the list contains.
    hasGuide: (guideNumber) =>
      change((draft) => ![undefined, "canceled"].includes(findShipment(draft, guideNumber)?.state)),
    // No real parcel moves here. Each time that somebody asks where one is, it has come a step further.
    findParcelState: (guideNumber) => change((draft) => moveShipment(draft, requireShipment(draft, guideNumber)).state),
    async getLabel(guideNumber) {
      // The link gets a life of 0 and the PDF is left out, so the caller has only an address that
      // no longer works. Otherwise addLabelLink decides how long the link lasts.
      const isExpired = wantedOutcome === "web-page";
      const { shipment, path } = await change((draft) => {
        const shipment = requireShipment(draft, guideNumber);
        return { shipment, path: addLabelLink(draft, shipment, isExpired ? 0 : undefined) };
      });
      return { downloadUrl: backendUrl + path, pdf: isExpired ? undefined : await drawLabel(shipment) };
    },
  };
}

const describeCreated = (guideNumber: string): GuideAnswer => ({ state: "created", guideNumber, jobId: "" });

function keepQueued(draft: Draft, jobId: string, queued: QueuedGuide): void {
  draft.set(QUEUE_TABLE, jobId, queued, { until: addTime(draft.now, KEPT_MS) });
}

/**
 * The order of the checks matters. A finished job gives its number again, a job before its end is
 * still queued even if it is bound to fail, and only then does failure show. A job asked for at 0
 * s is queued at 2 s and settled from 3 s on.
 */
export function findQueuedGuide(draft: Draft, jobId: string): GuideAnswer {
  const queued = draft.get<QueuedGuide>(QUEUE_TABLE, jobId);
  if (queued?.guideNumber) return describeCreated(queued.guideNumber);
  if (queued && queued.endsAt > draft.now) return { state: "queued", guideNumber: "", jobId };
  if (!queued || queued.willFail) return { state: "failed", guideNumber: "", jobId };
  const { guideNumber } = addShipment(draft, queued.parcel);
  // Without this write, each further question about the job would add another shipment and use up
  // another guide number.
  keepQueued(draft, jobId, { ...queued, guideNumber });
  return describeCreated(guideNumber);
}

/** The outcomes that people can try, too, by writing these texts in the observation for the carrier. */
export const writtenOutcomes: Record<string, GuideOutcome> = {
  "prueba en cola": "queued",
  "prueba en cola fallida": "queued-then-failed",
  "prueba sin confirmar": "unconfirmed",
  "prueba rechazada": "refused",
};

/**
 * Both texts go through slugify, so differences that it removes don't matter. The observation must
 * match as a whole; a longer note that merely contains one of the texts has no effect.
 */
function findWrittenOutcome(observation: string): GuideOutcome | "" {
  const wanted = slugify(observation);
  return Object.entries(writtenOutcomes).find(([text]) => slugify(text) === wanted)?.[1] ?? "";
}
