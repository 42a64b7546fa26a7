import type { PunchPlace } from '@contract'
import type { Position } from '@/device'

const { PI, abs, atan2, cos, sin, sqrt } = Math

/**
 * The ellipsoid behind GCJ-02, the coordinates of Chinese maps: semi-major axis in metres, and eccentricity squared.
 */
const AXIS = 6378245
const ECCENTRICITY_2 = 0.006693421622965943
/** The semi-major axis of WGS-84. */
const EARTH_RADIUS = 6378137

const radians = (degrees: number) => (degrees * PI) / 180

const isOutOfChina = ({ latitude, longitude }: Position) =>
  longitude < 72.004 || longitude > 137.8347 || latitude < 0.8293 || latitude > 55.8271

/**
 * The formula by which GCJ-02 moves a point to the north and to the east. The point lies `x` degrees east of 105° E,
 * and `y` degrees north of 35° N.
 */
function offsets(x: number, y: number) {
  const ripple = 20 * sin(6 * PI * x) + 20 * sin(2 * PI * x)
  const swell = (degrees: number) => 20 * sin(PI * degrees) + 40 * sin((PI * degrees) / 3)
  const northWaves = ripple + swell(y) + 160 * sin((PI * y) / 12) + 320 * sin((PI * y) / 30)
  const eastWaves = ripple + swell(x) + 150 * sin((PI * x) / 12) + 300 * sin((PI * x) / 30)
  return {
    north: -100 + 2 * x + 3 * y + 0.2 * y * y + 0.1 * x * y + 0.2 * sqrt(abs(x)) + (northWaves * 2) / 3,
    east: 300 + x + 2 * y + 0.1 * x * x + 0.1 * x * y + 0.1 * sqrt(abs(x)) + (eastWaves * 2) / 3,
  }
}

/** Turns a phone's position (WGS-84) into that on Chinese maps, because stores pick their punch point on such a map. */
export function transformFromWGSToGCJ(position: Position): Position {
  if (isOutOfChina(position)) return position
  const { latitude, longitude } = position
  const { north, east } = offsets(longitude - 105, latitude - 35)
  const m = 1 - ECCENTRICITY_2 * sin(radians(latitude)) ** 2
  const meridianRadius = (AXIS * (1 - ECCENTRICITY_2)) / (m * sqrt(m))
  const parallelRadius = (AXIS / sqrt(m)) * cos(radians(latitude))
  return {
    latitude: latitude + (north * 180) / (meridianRadius * PI),
    longitude: longitude + (east * 180) / (parallelRadius * PI),
  }
}

/** In metres, by the haversine formula. */
function calculateDistance(from: Position, to: Position) {
  const haversine = (degrees: number) => sin(radians(degrees) / 2) ** 2
  const h =
    haversine(to.latitude - from.latitude) +
    cos(radians(from.latitude)) * cos(radians(to.latitude)) * haversine(to.longitude - from.longitude)
  return EARTH_RADIUS * 2 * atan2(sqrt(h), sqrt(1 - h))
}

/** Whether the range covers the whole earth. Then everybody is in it, and the phone needn't tell its position. */
export const spansTheGlobe = ({ punchRange }: PunchPlace) => Number(punchRange) > PI * EARTH_RADIUS

/** Whether a phone at this position (WGS-84) may punch. The distance is cut to whole metres. */
export function isInRange(place: PunchPlace, position?: Position) {
  if (spansTheGlobe(place)) return true
  if (!position) return false
  // The backend stores the two the wrong way round.
  const punchPoint = { latitude: Number(place.longitude), longitude: Number(place.latitude) }
  return calculateDistance(transformFromWGSToGCJ(position), punchPoint) < Number(place.punchRange) + 1
}
