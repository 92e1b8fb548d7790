/** Ratings and written reviews, as the server tells them. */

export type ReviewSort = 'helpful' | 'recent';

/** Number of ratings with one to five stars. */
export type StarHistogram = Record<'_1' | '_2' | '_3' | '_4' | '_5', number>;

export interface ReviewSummary {
  average: number;
  count: number;
  histogram: StarHistogram;
  /** The reader's own rating, and what they wrote with it. */
  mine: { id: string; stars: number; body: string | null; updatedAt: string } | null;
}

export interface Review {
  id: string;
  userId: string;
  userName: string;
  userAvatar: string | null;
  stars: number;
  body: string;
  helpful: number;
  notHelpful: number;
  /** 1 helpful, −1 not helpful, 0 none. */
  myVote: 1 | -1 | 0;
  mine: boolean;
  createdAt: string;
  updatedAt: string;
}

export const histogramKey = (stars: number) => `_${stars}` as keyof StarHistogram;
