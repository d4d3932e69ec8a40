/*
 * Puts the chat together from its props. They are completed with defaults, and without a person
 * the result is just a notice. Each person's chat keeps one store, into which the host's props
 * flow again after each render. The panes, the dialogs and `LayerCloser` share that store through
 * `ChatContext`, while `Frame` lays out the two panes and sets the colours of the chat as CSS
 * variables.
 */
import { MessageCircleOff } from "lucide-react";
import { type CSSProperties, type ReactNode, useLayoutEffect, useState } from "react";
import { useShellTheme } from "../../ui/modal/shellTheme";
import { NoticePage } from "../../ui/NoticePage";
import { Conversation } from "../conversation/Conversation";
import { FullScreenPhoto } from "../conversation/FullScreenPhoto";
import { ChatInfoPanel } from "../info/ChatInfoPanel";
import { ProfileCard } from "../info/ProfileCard";
import { ChatMessageContextMenu } from "../messages/ChatMessageContextMenu";
import { ForwardDialog } from "../messages/ForwardDialog";
import { ReactionsDialog } from "../messages/ReactionsDialog";
import { SelectTextDialog } from "../messages/SelectTextDialog";
import { DateSearchDialog } from "../search/DateSearchDialog";
import { NewChatDialog } from "../threads/NewChatDialog";
import { ThreadList } from "../threads/ThreadList";
import { ChatIntro } from "./ChatIntro";
import { ChatToast } from "./ChatToast";
import { type ChatHost, defaultChatHost, type QuorviChatAppProps } from "./chatHost";
import { ChatContext, createChatStore, getOpenThread, useChat } from "./chatState";
import { resolveChatTheme, resolveNightTheme } from "./chatTheme";
import { LayerCloser } from "./LayerCloser";
import { takeHost } from "./takeHost";
import { useChatViewport } from "./useChatViewport";
import { useHostEvents } from "./useHostEvents";

/** Shows the chat, which fills its parent element: the list of conversations, and the open one beside it. */
export default function QuorviChatApp(props: QuorviChatAppProps) {
  const host = completeHost(props);
  if (!host.currentUser) {
    return (
      <NoticePage icon={MessageCircleOff} title="Chat no disponible" text="Selecciona un perfil para entrar al chat." />
    );
  }
  // The key gives each person a chat of their own, so that nobody sees what the last person had open or typed.
  return <Chat key={host.currentUser.id} host={host} />;
}

/**
 * Drops undefined props first, since spreading them would overwrite the defaults: `themeColor:
 * undefined` gives #000000. Null is kept, so a host can pass `currentUser: null`.
 */
function completeHost(props: QuorviChatAppProps): ChatHost {
  const given = Object.entries(props).filter(([, value]) => value !== undefined);
  return { ...defaultChatHost, ...Object.fromEntries(given) };
}

function Chat({ host }: { host: ChatHost }) {
  // Built once from the first host. Later ones arrive through `takeHost`.
  const [store] = useState(() => createChatStore(host));
  // Has no dependency list, because `completeHost` returns a new object at each render. As a
  // layout effect it runs before the browser paints.
  useLayoutEffect(() => takeHost(store, host));
  return (
    <ChatContext value={store}>
      <Frame>
        <ThreadList />
        <Conversation />
      </Frame>
      <DateSearchDialog />
      <NewChatDialog />
      <ProfileCard />
      <ChatInfoPanel />
      <ForwardDialog />
      <ReactionsDialog />
      <SelectTextDialog />
      <FullScreenPhoto />
      <ChatMessageContextMenu />
      <LayerCloser />
      <ChatIntro />
      <ChatToast />
    </ChatContext>
  );
}

/**
 * On screens narrower than 768 pixels only one of the two panes is shown. An open conversation then also covers the
 * application's own bars.
 */
function Frame({ children: [list, conversation] }: { children: [ReactNode, ReactNode] }) {
  useHostEvents();
  const isOpen = useChat((state) => getOpenThread(state) !== undefined);
  const { isKeyboardActive, style } = useChatViewport(isOpen);
  // The safe area is added to the top and taken off the height, so the bottom edge stays with the
  // viewport: top 0, height 700 and a safe area of 40 give a box from 40 to 700.
  const place = isOpen
    ? "max-md:fixed max-md:inset-x-0 max-md:top-[calc(var(--quorvi-chat-mobile-viewport-top)+var(--quorvi-safe-top))] max-md:z-225 max-md:h-[calc(var(--quorvi-chat-mobile-viewport-height)-var(--quorvi-safe-top))] max-md:overscroll-none"
    : "";
  // The padding for the lower safe area is left out while the keyboard is active.
  const bottom = isKeyboardActive ? "" : "max-md:pb-(--quorvi-mobile-safe-bottom)";
  // The pane that a narrow screen doesn't show is hidden by a class and stays mounted, so its
  // component state survives opening and closing.
  return (
    <div
      data-quorvi-chat-root="true"
      data-quorvi-chat-conversation-open={isOpen}
      data-quorvi-chat-keyboard-active={isKeyboardActive}
      className={`flex h-full min-h-0 overflow-hidden bg-surface text-ink ${place} ${isOpen ? bottom : ""}`}
      style={{ ...style, ...useThemeStyle() }}
    >
      <div
        className={`min-h-0 w-full shrink-0 border-line md:w-100 md:border-r lg:w-112.5 ${isOpen ? "max-md:hidden" : ""}`}
      >
        {list}
      </div>
      <div className={`min-h-0 min-w-0 flex-1 ${isOpen ? "" : "max-md:hidden"}`}>{conversation}</div>
    </div>
  );
}

function useThemeStyle(): CSSProperties {
  // Selected one by one, because a selector that built an object of both would look changed at
  // each update.
  const themeColor = useChat(({ host }) => host.themeColor);
  const themeContrast = useChat(({ host }) => host.themeContrast);
  const { isDark } = useShellTheme();
  const theme = resolveChatTheme({ themeColor, themeContrast });
  // The night colours are derived from the resolved theme, so empty props have already been filled
  // in.
  const { primary, contrast } = isDark ? resolveNightTheme(theme) : theme;
  return { "--chat-primary-color": primary, "--chat-primary-contrast": contrast } as CSSProperties;
}
