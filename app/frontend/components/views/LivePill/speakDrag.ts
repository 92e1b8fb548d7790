/** What a drag of the speak slider's knob means: asking for the floor and giving it back, or the own microphone's switch. */
import { RAIL_ARM, RAIL_START, RAIL_TAP } from '#/components/ui/SlideRail';
import type { VynTrackPhase } from '#/native-package';

/** While the microphone is on, the knob rests at the far end. */
const LATCHED_START = RAIL_ARM - 0.2;

export interface Speaker {
  /** May switch the microphone on and off without the floor. */
  isFree: boolean;
  isMicOn: boolean;
  isHolding: boolean;
  /** No voice, or somebody else has the floor. */
  isVoiceDown: boolean;
  isBlocked: boolean;
}

interface Effects {
  /** Where things stand now. */
  read(): Speaker;
  /** Moves the knob. */
  place(value: 0 | 1): void;
  requestFloor(): Promise<boolean>;
  releaseFloor(): void;
  toggleMic(): void;
  feel: Record<'tick' | 'denied' | 'heavy', () => void>;
}

export function createSpeakDrag({ read, place, requestFloor, releaseFloor, toggleMic, feel }: Effects) {
  let isDragging = false;
  let start = 0;
  let isEligible = false;
  /** The knob has reached the end and was not let go since. */
  let isRequested = false;

  const isLatched = () => read().isFree && read().isMicOn;
  const rest = () => place(isLatched() ? 1 : 0);
  const flip = () => {
    feel.tick();
    toggleMic();
  };
  const giveBack = () => {
    if (!isRequested) return;
    isRequested = false;
    feel.heavy();
    releaseFloor();
  };

  async function ask() {
    isRequested = true;
    const { isVoiceDown, isBlocked } = read();
    if (isVoiceDown || isBlocked) return feel.denied();
    feel.tick();
    if (!(await requestFloor())) feel.denied();
    // Let go before the answer came.
    else if (!isRequested) releaseFloor();
  }

  function end(value: number) {
    isDragging = false;
    const { isFree, isVoiceDown } = read();
    const hasMoved = Math.abs(value - start) >= RAIL_TAP;
    const isAtEnd = hasMoved && value >= RAIL_ARM;
    // Also when the microphone was opened to them meanwhile.
    giveBack();
    if (!isFree) place(0);
    else if (isVoiceDown) {
      feel.denied();
      rest();
    } else if (isLatched()) {
      if (isAtEnd) place(1);
      else flip();
    } else if (isEligible && isAtEnd) flip();
    else place(0);
  }

  return {
    follow(value: number, phase: VynTrackPhase) {
      if (phase === 'end') return end(value);
      if (phase === 'begin') {
        isDragging = true;
        start = value;
        isEligible = isLatched() ? value >= LATCHED_START : value <= RAIL_START;
      } else if (!read().isFree && isEligible) {
        if (value >= RAIL_ARM && !isRequested) void ask();
        else if (value < RAIL_ARM) giveBack();
      }
    },
    isHeld: () => isDragging,
    /** The microphone was switched, here or elsewhere, or the right to speak has changed. */
    settle() {
      if (isDragging) return;
      const { isFree, isHolding } = read();
      if (!isFree && isHolding) return;
      isRequested = false;
      rest();
    },
    /** Nobody is at the slider any more. */
    leave() {
      isDragging = false;
      if (!isRequested) return;
      isRequested = false;
      releaseFloor();
      rest();
    },
  };
}
