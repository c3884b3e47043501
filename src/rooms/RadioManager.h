#pragma once
#include "core/Module.h"
#include "engine/DataAsset.h"
#include "rooms/RadioStation.h"

namespace Vaziza {

// Knows a public directory of internet radio stations.
class RadioManager final : public ModuleOf<RadioManager> {
 public:
  // A page of the stations with that in their names, whom most have voted for first. None if the directory fails.
  Task<std::vector<RadioStation>> SearchStationsByNameAsync(std::string text, int offset);

 private:
  void ReadFields(Engine::DataReader& fields) override { FIELDS(_pageSize, _serverPool, _defaultServer); }
  Task<std::string> FindServer();

  int _pageSize = 25;
  std::string _serverPool;     // a name that stands for all servers of the directory
  std::string _defaultServer;  // if none of them is found; empty: the server of the environment
  std::string _server;         // of the pool, that this run of the program asks
};

// As the directory sends them. One that is not whole spoils all.
std::vector<RadioStation> ReadRadioStations(const std::string& xml);

}  // namespace Vaziza
