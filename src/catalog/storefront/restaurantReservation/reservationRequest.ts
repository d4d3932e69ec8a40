import { createActionId } from "../../../restaurant/operations/ownActions";

/** The data of the form for a reservation. */
export interface ReservationRequest {
  /** The same for each try to send this form, so that it becomes only one reservation. */
  actionId: string;
  guestDisplayName: string;
  guestPhone: string;
  partySize: number;
  /** A date such as "2026-03-05". The time is written as "19:30". */
  serviceDate: string;
  serviceTime: string;
  privacyConsent: boolean;
}

/** The result for the guest: the code of the reservation, or the reason why there is none. */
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
