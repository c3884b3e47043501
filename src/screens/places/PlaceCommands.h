/*
 * Declares the handlers that open world pages, room slideups, review screens and the universal
 * search in answer to commands; those that take an executor have to fetch a world profile first.
 */
#pragma once
#include "commands/Commands.h"

namespace Vaziza {

class UICommandExecutor;

// What commands about places do.
void OpenWorldProfileById(const RouteToWorldProfile& command, UICommandExecutor& executor);
void OpenWorldPage(const OpenWorldProfile& command);
void OpenOwnedRoomInfo(const RouteToRoomInfoSlideUp& command, UICommandExecutor& executor);
void OpenRoomInfo(const OpenRoomInfoSlideup& command);
void OpenWorldReview(const RouteToRateWorldCallToAction& command, UICommandExecutor& executor);
void OpenReviewEditor(const EditReview& command);
void AskForWorldReview(const ShowWorldReviewBanner& command);
void OpenUniversalSearch(const ShowUniversalSearch& command);

}  // namespace Vaziza
