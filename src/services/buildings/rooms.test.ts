/*
 * Runs the room filters over one shared floor and compares the names they return, order included.
 */
import { expect, it } from 'vitest'
import { NO_ID } from '@/utils/noId'
import { createRoomFilterForKnownUnits, createRoomFilterForUnit, createRoomFilterIfSeveralUnits } from './rooms'

/**
 * The cast lets a row carry null where the type says string, so rooms without a unit occur in both
 * forms, null and `NO_ID`.
 */
const room = (RoomName: string, BuildingUnitID: string | null) => ({
  RoomName,
  BuildingUnitID: BuildingUnitID as string,
})
/**
 * The room of u2 stands before that of u1, so the last case passes only if the filter sorts the
 * units by `ObjIndex`.
 */
const rooms = [
  room('of 2', 'u2'),
  room('of 1', 'u1'),
  room('of none', NO_ID),
  room('unsaid', null),
  room('of another', 'gone'),
]
const everyRoom = rooms.map(({ RoomName }) => RoomName)

it.each([
  ['a building without units, to accept', createRoomFilterIfSeveralUnits(NO_ID, 0), everyRoom],
  ['a single unit, to accept', createRoomFilterIfSeveralUnits('u1', 1), everyRoom],
  ['one of two units, to accept', createRoomFilterIfSeveralUnits('u1', 2), ['of 1']],
  ['a building without units, for a problem', createRoomFilterForUnit(NO_ID), ['of none', 'unsaid']],
  ['a building without units, for a side station', createRoomFilterForUnit(null), ['of none', 'unsaid']],
  ['a unit, for a problem', createRoomFilterForUnit('u1'), ['of 1']],
  [
    'all units, to filter by',
    createRoomFilterForKnownUnits([
      { BuildingUnitID: 'u2', ObjIndex: 2 },
      { BuildingUnitID: 'u1', ObjIndex: 1 },
    ]),
    ['of none', 'unsaid', 'of 1', 'of 2'],
  ],
])('selects the rooms of %s', (_, rule, expected) => {
  expect(rule(rooms).map(({ RoomName }) => RoomName)).toEqual(expected)
})
