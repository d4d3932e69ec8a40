import "fake-indexeddb/auto";
import { beforeAll, expect, onTestFinished, test } from "vitest";
import { editText, listPinned, markRead, togglePinned, toggleReaction } from "../../chat/messages/messageChanges";
import { type ChatMessage, createChatMessageId, normalizeChatMessage } from "../../chat/records/chatMessage";
import type { ChatThread } from "../../chat/records/chatThread";
import { SeededChoice } from "../../core/runtime/testing/seededChoice";
import { buildApplication, type StartApplication } from "./testing/buildApplication";
import type { Device } from "./testing/device";
import { Shop } from "./testing/shop";

const PEOPLE = ["ana", "luis", "eva"] as const;
type Person = (typeof PEOPLE)[number];

const STEPS = 90;
/** A busy machine takes its time. */
const LIMIT_MS = 240_000;

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

/** What people did, as they remember it themselves. */
interface Memory {
  texts: Map<string, string>;
  /** By message and person. */
  reactions: Map<string, string>;
  pins: Record<Person, readonly string[]>;
}

const write = (thread: ChatThread, message: ChatMessage): ChatThread => ({
  ...thread,
  messages: [...thread.messages, message],
  updatedAt: message.createdAt,
});

const change = (device: Device, person: Person, work: (thread: ChatThread) => ChatThread) =>
  device.application.changeChat(person, (threads) => threads.map(work));

const readThread = ({ application }: Device): ChatThread => {
  const [thread, ...others] = application.readChat();
  expect(others).toEqual([]);
  return thread as ChatThread;
};

test.each([4, 17])(
  "three people write, react, pin and correct at once, on bad lines and without a network: all have the same in the end (%i)",
  async (seed) => {
    const shop = await Shop.open(startApplication);
    onTestFinished(() => shop.close());
    const choose = new SeededChoice(seed);
    const memory: Memory = { texts: new Map(), reactions: new Map(), pins: { ana: [], luis: [], eva: [] } };

    for (let step = 0; step < STEPS; step++) {
      const place = choose.number(3);
      const [device, person] = [shop.devices[place], PEOPLE[place]] as [Device, Person];
      await act(device, person, { choose, memory, step });
      if (isLikely(choose, 0.15)) device.setOnline(!device.isOnline);
      if (isLikely(choose, 0.1)) {
        await shop.restartDevice(device);
        await device.application.openChat();
      }
      if (isLikely(choose, 0.2)) device.loseNextConfirmation();
      if (isLikely(choose, 0.5)) await device.application.sendChat();
      if (isLikely(choose, 0.3) && device.isOnline) await device.application.hearChat().catch(() => {});
    }

    for (const device of shop.devices) device.setOnline(true);
    for (const { application } of shop.devices) {
      const sendRest = async () => {
        await application.sendChat();
        return application.listWaiting();
      };
      await expect.poll(sendRest, { timeout: LIMIT_MS }).toEqual([]);
    }
    const threads: ChatThread[] = [];
    for (const device of shop.devices) {
      const hear = async () => {
        await device.application.hearChat();
        threads.push(readThread(device));
        return threads.at(-1);
      };
      await expect.poll(hear, { timeout: LIMIT_MS }).toEqual(threads[0] ?? expect.anything());
    }
    expect(describe(threads[0] as ChatThread)).toEqual({
      texts: Object.fromEntries([...memory.texts].sort()),
      reactions: Object.fromEntries([...memory.reactions].filter(([, emoji]) => emoji).sort()),
      pins: memory.pins,
    });
  },
  LIMIT_MS,
);

const isLikely = (choose: SeededChoice, share: number) => choose.number(100) < share * 100;

interface Step {
  choose: SeededChoice;
  memory: Memory;
  step: number;
}

async function act(device: Device, person: Person, { choose, memory, step }: Step): Promise<void> {
  const thread = readThread(device);
  const message = thread.messages.length ? choose.of(thread.messages) : undefined;
  const last = thread.messages.at(-1);
  const action = choose.number(6);
  if (!message || action <= 1) {
    const written = normalizeChatMessage({ id: createChatMessageId(), senderId: person, text: `Mensaje ${step}` });
    memory.texts.set(written.id, written.text);
    await change(device, person, (current) => write(current, written));
  } else if (action === 2) {
    const emoji = choose.of(["👍", "❤️"]);
    const key = `${message.id}/${person}`;
    memory.reactions.set(key, memory.reactions.get(key) === emoji ? "" : emoji);
    await changeMessage(device, person, message.id, (current) => toggleReaction(current, person, emoji));
  } else if (action === 3) {
    await change(device, person, (current) => togglePinned(current, person, message.id));
    memory.pins[person] = listPinned(readThread(device), person);
  } else if (action === 4) {
    await change(device, person, (current) => markRead(current, person));
  } else if (last?.senderId === person) {
    const text = `Corregido ${step}`;
    memory.texts.set(last.id, text);
    await change(device, person, (current) => editText(current, last.id, text, new Date().toISOString()));
  }
}

const changeMessage = (
  device: Device,
  person: Person,
  messageId: string,
  work: (message: ChatMessage) => ChatMessage,
) =>
  change(device, person, (thread) => ({
    ...thread,
    messages: thread.messages.map((message) => (message.id === messageId ? work(message) : message)),
  }));

function describe(thread: ChatThread) {
  const { messages, pinnedBy } = thread;
  const reactions = messages.flatMap(({ id, reactions }) =>
    reactions.map(({ emoji, userId }) => [`${id}/${userId}`, emoji] as const),
  );
  expect(new Set(messages.map(({ id }) => id)).size).toBe(messages.length);
  return {
    texts: Object.fromEntries(messages.map(({ id, text }) => [id, text] as const).sort()),
    reactions: Object.fromEntries(reactions.sort()),
    pins: Object.fromEntries(PEOPLE.map((person) => [person, pinnedBy[person] ?? []])),
  };
}
