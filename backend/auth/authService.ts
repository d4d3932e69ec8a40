/*
 * Routes the requests of the account service. The account chooser is answered as a page, and any
 * other path is looked up in a table of operations that can all be called with a draft and a
 * request. The request is read first, then the operation runs inside `database.change`, and its
 * result goes out as JSON. Errors leave `handle` for its caller to answer.
 */
import type { Database } from "../database";
import type { Draft } from "../draft";
import { ServiceError } from "../errors";
import type { Exchange, Service } from "../exchange";
import { renderAccountChooser } from "./accountChooserPage";
import { deleteAccount, lookUpAccount, signInWithGoogle, signUpAnonymously } from "./accounts";
import { finalizeEnrollment, finalizeSignIn, startEnrollment, withdrawEnrollment } from "./secondFactor";
import { type AuthRequest, renewSession } from "./sessions";

const ACCOUNTS = "/identitytoolkit.googleapis.com/v1/accounts";
const SECOND_FACTORS = "/identitytoolkit.googleapis.com/v2/accounts";

/**
 * The Firebase client calls these paths, so the keys have to match them exactly, including the
 * colon. Operations that only read accept a `RowReader`, and a draft serves as one.
 */
const OPERATIONS = new Map<string, (draft: Draft, request: AuthRequest) => object>([
  [`${ACCOUNTS}:signInWithIdp`, signInWithGoogle],
  [`${ACCOUNTS}:signUp`, signUpAnonymously],
  [`${ACCOUNTS}:lookup`, lookUpAccount],
  [`${ACCOUNTS}:delete`, deleteAccount],
  [`${SECOND_FACTORS}/mfaEnrollment:start`, startEnrollment],
  [`${SECOND_FACTORS}/mfaEnrollment:finalize`, finalizeEnrollment],
  [`${SECOND_FACTORS}/mfaEnrollment:withdraw`, withdrawEnrollment],
  [`${SECOND_FACTORS}/mfaSignIn:finalize`, finalizeSignIn],
  ["/securetoken.googleapis.com/v1/token", renewSession],
]);

export function createAuthService(database: Database): Service {
  return {
    async handle(exchange) {
      if (exchange.path === "/accounts") {
        const page = renderAccountChooser(exchange.url.searchParams);
        exchange.response.writeHead(200, { "Content-Type": "text/html; charset=utf-8" }).end(page);
        return;
      }
      const operation = OPERATIONS.get(exchange.path);
      // This comes before the body is read, so a wrong path or method is refused whatever was
      // sent.
      if (!operation || exchange.method !== "POST") {
        throw new ServiceError("UNIMPLEMENTED", `OPERATION_NOT_ALLOWED : Nothing answers at ${exchange.path}.`);
      }
      const request = await readRequest(exchange);
      // The answer waits for the change, so an operation that throws sends no tokens.
      exchange.answerJson(await database.change((draft) => operation(draft, request)));
    },
  };
}

/** Reads a request. Renewals follow OAuth and come as a form, everything else comes as JSON. */
async function readRequest(exchange: Exchange): Promise<AuthRequest> {
  if (!exchange.header("Content-Type")?.startsWith("application/x-www-form-urlencoded")) return exchange.readJson();
  return Object.fromEntries(await exchange.readForm());
}
