import { Pause, Play } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { TouchSafeRangeInput } from "../../ui/controls/TouchSafeRangeInput";
import { DocumentLink } from "../messages/DocumentLink";
import type { ChatMessage } from "../records/chatMessage";

const SPEEDS = [1, 1.5, 2];
/** The end of the slider until the length of the note is known. */
const UNKNOWN_END = 100;
/** A position behind the end of any note. */
const FAR_AHEAD_S = 1e7;

/** Plays the voice note of a message. Older iPhones can't play what other phones record: they offer it as a file. */
export function VoiceNote({ message }: { message: ChatMessage }) {
  const [isPlayable, setIsPlayable] = useState(true);
  if (isPlayable) return <VoiceNotePlayer source={message.fileUrl} onUnplayable={() => setIsPlayable(false)} />;
  const [, extension = "webm"] = /^data:audio\/(\w+)/i.exec(message.fileUrl) ?? [];
  return (
    <>
      <span className="block">Este teléfono no puede reproducir esta nota</span>
      <DocumentLink
        message={{ ...message, type: "file", fileName: `Nota de voz.${extension}` }}
        className="gap-2 py-1 font-semibold"
      />
    </>
  );
}

interface PlayerProps {
  /** The recording as a data URL. */
  source: string;
  onUnplayable: () => void;
}

function VoiceNotePlayer({ source, onUnplayable }: PlayerProps) {
  const audio = useRef<HTMLAudioElement>(null);
  const [isPlaying, setIsPlaying] = useState(false);
  const [position, setPosition] = useState(0);
  const [duration, setDuration] = useState(0);
  const [speed, setSpeed] = useState(SPEEDS[0] ?? 1);
  useEffect(() => {
    const player = audio.current;
    return () => player?.pause();
  }, []);

  const toggle = () => {
    if (isPlaying) audio.current?.pause();
    else audio.current?.play().catch(() => setIsPlaying(false));
  };
  /**
   * Finds out how long a note is. Recordings of browsers don't contain their length, so the player has to jump to the
   * end once.
   */
  const readDuration = (player: HTMLAudioElement) => {
    if (Number.isFinite(player.duration)) {
      setDuration(player.duration);
      if (player.currentTime >= player.duration && !isPlaying) player.currentTime = 0;
    } else player.currentTime = FAR_AHEAD_S;
  };
  const moveTo = (seconds: number) => {
    if (audio.current) audio.current.currentTime = seconds;
    setPosition(seconds);
  };
  const changeSpeed = () => {
    const next = SPEEDS[(SPEEDS.indexOf(speed) + 1) % SPEEDS.length] ?? 1;
    if (audio.current) audio.current.playbackRate = next;
    setSpeed(next);
  };
  const Icon = isPlaying ? Pause : Play;
  return (
    <div className="flex w-70 min-w-55 max-w-full items-center gap-2">
      {/* biome-ignore lint/a11y/useMediaCaption: what people say to each other has none */}
      <audio
        ref={audio}
        src={source}
        preload="metadata"
        onDurationChange={({ currentTarget }) => readDuration(currentTarget)}
        onTimeUpdate={({ currentTarget }) => duration > 0 && setPosition(currentTarget.currentTime)}
        onPlay={({ currentTarget }) => {
          pauseOthers(currentTarget);
          setIsPlaying(true);
        }}
        onPause={() => setIsPlaying(false)}
        onEnded={() => moveTo(0)}
        onError={onUnplayable}
      />
      <button
        type="button"
        aria-label={isPlaying ? "Pausar" : "Reproducir"}
        onClick={toggle}
        className="grid size-10 shrink-0 place-items-center rounded-full bg-current/12"
      >
        <Icon size={18} aria-hidden fill="currentColor" />
      </button>
      <div className="min-w-0 flex-1">
        <TouchSafeRangeInput
          aria-label="Posición"
          min={0}
          max={duration || UNKNOWN_END}
          step="any"
          value={position}
          onChangeValue={moveTo}
          className="block w-full accent-current"
        />
        <div className="flex justify-between text-caption tabular-nums opacity-75">
          <span>{formatSeconds(position)}</span>
          <span>{formatSeconds(duration)}</span>
        </div>
      </div>
      <button
        type="button"
        aria-label="Velocidad"
        onClick={changeSpeed}
        className="h-7 min-w-10 shrink-0 rounded-full bg-current/12 px-2 font-semibold text-caption tabular-nums"
      >
        {speed}x
      </button>
    </div>
  );
}

/** Pauses all other voice notes, so that only one plays at a time. */
function pauseOthers(player: HTMLAudioElement): void {
  for (const other of document.querySelectorAll("audio")) if (other !== player) other.pause();
}

export const formatSeconds = (seconds: number): string =>
  `${Math.floor(seconds / 60)}:${String(Math.floor(seconds % 60)).padStart(2, "0")}`;
