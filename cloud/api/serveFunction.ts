import { logger } from "firebase-functions";
import { type CallableRequest, HttpsError, type Request } from "firebase-functions/https";
import type { Caller } from "../../backend/auth/tokens";
import type { PlainRecord } from "../../backend/firestore/values";
import { FunctionCall, type FunctionGroup, type RunStep, readRequest, runFunction } from "../../backend/functionCall";
import { findForwardedCaller } from "../../backend/network";
import { readText } from "../../backend/plainData";
import { connectedServices } from "../connectedServices";
import { openProject } from "../project";
import { toRefusal } from "./refusals";

/** Runs a function on the project's database for whoever calls it. */
export function serveFunction(name: string, run: FunctionGroup[string]) {
  return async (request: CallableRequest): Promise<PlainRecord> => {
    try {
      if (request.app?.alreadyConsumed) throw new HttpsError("unauthenticated", "Unauthenticated");
      const data = readRequest(request.data, request.rawRequest.rawBody.length);
      const step = openSteps(name, data, request);
      const result = await runFunction(run, data, step);
      // This leaves out undefined members, which would arrive as null.
      return JSON.parse(JSON.stringify(result));
    } catch (error) {
      const refusal = toRefusal(error);
      if (refusal.code === "internal" || refusal.code === "unavailable") logger.error(`${name} failed:`, error);
      throw refusal;
    }
  };
}

/** The account of each catalog. Buyers name a catalog, and tills name its account. */
const accountsOfCatalogs = new Map<string, string>();

/**
 * Returns the function that runs the steps of a call. The tills and buyers of an account sell the same goods, so they
 * wait in one queue, as soon as the instance knows whose a catalog is.
 */
function openSteps(name: string, data: PlainRecord, request: CallableRequest): RunStep {
  const { database, secrets, bucket } = openProject();
  const caller = readCaller(request);
  const surroundings = { ...describeOrigin(request.rawRequest), secrets, bucket, services: connectedServices };
  const catalogId = readText(data, "catalogId");
  // When a store is deleted, its thousands of sales are deleted piece by piece. This call has a queue of its own, so
  // that the tills of the owner's other stores don't wait for it.
  const ownQueue = caller && `${caller.uid} alone`;
  return (decide) => {
    const account = readText(data, "ownerUid") || accountsOfCatalogs.get(catalogId) || catalogId || ownQueue;
    return database.change((draft) => {
      const call = new FunctionCall(name, caller, draft, surroundings);
      if (catalogId && !accountsOfCatalogs.has(catalogId)) noteAccount(call, catalogId);
      return decide(call);
    }, account);
  };
}

function noteAccount(call: FunctionCall, catalogId: string): void {
  const ownerUid = readText(call.rootDocuments.get("public_catalogs", catalogId) ?? {}, "ownerUid");
  if (ownerUid) accountsOfCatalogs.set(catalogId, ownerUid);
}

function describeOrigin(request: Request) {
  return {
    backendUrl: `https://${request.hostname}`,
    callerAddress: findForwardedCaller(request.header("X-Forwarded-For")),
    pageOrigin: request.header("Origin") ?? "",
    wantedOutcome: "",
  };
}

function readCaller({ auth }: CallableRequest): Caller | undefined {
  if (!auth) return undefined;
  const { email, email_verified: isEmailVerified, name, firebase } = auth.token;
  return { uid: auth.uid, email, isEmailVerified, name, provider: firebase.sign_in_provider as Caller["provider"] };
}
