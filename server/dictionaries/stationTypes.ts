/*
 * Defines the tables for the types of side station, their check items and their target values,
 * each with its own key column.
 */
import type { StationCheckItem, StationTarget, SupervisorType } from '../../src/services/stationManagement/records'
import { defineTable } from '../store/table'

export const stationTypes = defineTable<SupervisorType>('stationType', 'SupervisorTypeID', 'all')
export const stationCheckItems = defineTable<StationCheckItem>('stationCheckItem', 'SupervisorTypeCheckItemID', 'all')
export const stationTargets = defineTable<StationTarget>('stationTarget', 'SupervisorTypeTargetID', 'all')
