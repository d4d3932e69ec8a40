import type { FirebaseError } from "firebase-admin/app";
import { getMessaging, type TokenMessage } from "firebase-admin/messaging";
import type { PushOutcome, PushSender } from "../backend/deliverPushes";
import { ServiceError } from "../backend/errors";
import { PUSH_LIFE_MS, type Push } from "../backend/pushes";
import { DEFAULT_CHANNEL, NOTICE_ICON } from "../src/core/native/noticeLook";
import { isEmulated } from "./project";

/** Sends messages with Google's push service. */
export const sendPushes: PushSender = async (tokens, message) => {
  if (isEmulated)
    throw new ServiceError("UNIMPLEMENTED", "The push service has no emulator: what would leave stays in its row.");
  const { responses } = await getMessaging().sendEach(tokens.map((token) => toPush(token, message)));
  return responses.map(({ error }) => (error ? describeFailure(error) : "sent"));
};

/**
 * Describes a message for the service. In a browser the offline worker shows it, using only its title, text and data.
 * Android shows it by itself while the application is closed.
 */
const toPush = (token: string, { notification, data }: Push["message"]): TokenMessage => ({
  token,
  notification,
  data,
  webpush: { headers: { Urgency: "high", TTL: String(PUSH_LIFE_MS / 1_000) } },
  android: {
    priority: "high",
    ttl: PUSH_LIFE_MS,
    notification: {
      channelId: DEFAULT_CHANNEL.channelId,
      icon: NOTICE_ICON.smallIcon,
      color: NOTICE_ICON.iconColor,
      tag: data.tag,
    },
  },
});

/**
 * Returns what has become of a message that the service didn't take. Only one error says that the device is gone. Any
 * other may be the project's own fault, and takes no device off the list.
 */
function describeFailure(error: FirebaseError): PushOutcome {
  const code = error.code.replace("messaging/", "");
  if (code === "registration-token-not-registered") return "gone";
  console.warn("The push service didn't take a message:", error);
  return PASSING.some((passing) => code.includes(passing)) ? "unreachable" : "refused";
}

const PASSING = ["server-unavailable", "internal-error", "rate-exceeded", "unknown-error", "app/network"];
