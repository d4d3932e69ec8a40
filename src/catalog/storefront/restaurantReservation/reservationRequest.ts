import { createActionId } from "../../../restaurant/operations/ownActions";

/** What a diner fills in. */
export interface ReservationRequest {
  /** The same for each try to send this form: it becomes one reservation. */
  actionId: string;
  guestDisplayName: string;
  guestPhone: string;
  partySize: number;
  /** "2026-03-05" and "19:30". */
  serviceDate: string;
  serviceTime: string;
  privacyConsent: boolean;
}

/** What they read of it: the code under which the restaurant knows them, or why it has none for them. */
export type ReservationAnswer = { referenceCode: string } | { fault: string };

export const newReservationRequest = (): ReservationRequest => ({
  actionId: createActionId("public-reservation"),
  guestDisplayName: "",
  guestPhone: "",
  partySize: 2,
  serviceDate: "",
  serviceTime: "",
  privacyConsent: false,
});
